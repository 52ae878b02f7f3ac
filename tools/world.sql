-- A world that players on many machines share: its tables, and the few functions that a player's login may call.
-- tools/make_world runs it, also on a world that is in use: whatever is there already stays.
\set ON_ERROR_STOP on
\set QUIET on
SET client_min_messages = warning;
-- Whoever changes a table waits for all who have it open, and everybody else waits behind him. So only what is
-- missing is made, and rather not at all than late.
SET lock_timeout = '5 s';
BEGIN;

CREATE SCHEMA IF NOT EXISTS world;
SET search_path = world;

-- No game opens a transaction and leaves it so. Players whose roles the owner is a member of are sent away for it: after a
-- second those whom a keeper has met, who hold something and do not wait for it themselves. The page's server holds nothing.
-- Whoever listens and does not hear holds the queue of notifications, which may grow to 8 GB.
CREATE OR REPLACE FUNCTION end_transactions(older interval) RETURNS bigint LANGUAGE sql AS $$
    SELECT count(pg_terminate_backend(pid)) FROM pg_stat_activity WHERE datname = current_database()
        AND usename <> current_user AND xact_start < clock_timestamp() - older AND (older >= interval '10 s'
            OR usename <> 'phones' AND wait_event_type IS DISTINCT FROM 'Lock'
                AND (backend_xid IS NOT NULL OR pg_notification_queue_usage() > 0.01))
$$;
CREATE OR REPLACE FUNCTION end_open_transactions() RETURNS bigint LANGUAGE sql AS $$
    SELECT end_transactions(CASE WHEN pg_notification_queue_usage() > 0.01 THEN interval '1 s' ELSE interval '10 s' END)
$$;
SELECT end_open_transactions() \gset

-- ---- the tables ----

-- The tree of values, a row for each leaf. Between the keys of a path stand tabs, which sort before all that a
-- key may hold. A number also names the list whose entry it belongs to, the entry, and itself: one index then
-- serves every ordered query.
CREATE TABLE IF NOT EXISTS leaves (
    path text COLLATE "C" PRIMARY KEY,
    value text NOT NULL,
    list text COLLATE "C" GENERATED ALWAYS AS
        (CASE WHEN value ~ '^-?[0-9]' THEN substring(path, '^(.*)\t[^\t]*\t[^\t]*$') END) STORED,
    field text COLLATE "C" GENERATED ALWAYS AS
        (CASE WHEN value ~ '^-?[0-9]' THEN substring(path, '[^\t]*$') END) STORED,
    number double precision GENERATED ALWAYS AS
        (CASE WHEN value ~ '^-?[0-9]' THEN value::double precision END) STORED,
    entry text COLLATE "C" GENERATED ALWAYS AS
        (CASE WHEN value ~ '^-?[0-9]' THEN substring(path, '([^\t]*)\t[^\t]*$') END) STORED
);

-- Where keepers hear of calls. Players do not know it: they would drown them in news.
CREATE TABLE IF NOT EXISTS news (channel text);
INSERT INTO news SELECT gen_random_uuid()::text WHERE NOT EXISTS (SELECT FROM news);

-- Who has ever written: the devices of one player take turns at his row.
CREATE TABLE IF NOT EXISTS accounts (id text PRIMARY KEY CHECK (id ~ '^u[0-9a-f]{32}$'));

DO $$ BEGIN
    IF to_regclass('ordered') IS NULL THEN
        CREATE INDEX ordered ON leaves (list, field, number, entry) WHERE number IS NOT NULL;
    END IF;
    -- What games ask of a keeper, and his answers. None of it lasts for longer than a minute. Each login has a
    -- call in each turn: who asks for much stands behind all others.
    IF to_regclass('waiting_turns') IS NULL THEN
        DROP TABLE IF EXISTS calls;
        CREATE TABLE calls (
            number bigint GENERATED ALWAYS AS IDENTITY PRIMARY KEY,
            login name NOT NULL DEFAULT session_user,
            turn int NOT NULL,
            account text NOT NULL,
            request json NOT NULL,
            asked timestamptz NOT NULL DEFAULT clock_timestamp(),
            answer text
        );
        CREATE INDEX waiting_turns ON calls (turn, number) WHERE answer IS NULL;
    END IF;
    -- Older worlds believed whoever came first, and noted his secret.
    IF EXISTS (SELECT FROM pg_attribute WHERE attrelid = 'accounts'::regclass AND attname = 'hash') THEN
        ALTER TABLE accounts DROP COLUMN salt, DROP COLUMN hash;
    END IF;
END $$;

-- What each login has sent on its last day. Its lines keep their own count, or they would wait for each other.
CREATE UNLOGGED TABLE IF NOT EXISTS amounts (login name, line int, day date, bytes bigint, PRIMARY KEY (login, line));

CREATE TABLE IF NOT EXISTS locks (subject text PRIMARY KEY);
CREATE TABLE IF NOT EXISTS keepers (name text PRIMARY KEY, seen timestamptz NOT NULL);

-- Who may read and write where: the same rules as the keeper's, which it reads from the same file.
CREATE TABLE IF NOT EXISTS rules (kind text, keys text[]);
DELETE FROM rules;
INSERT INTO rules SELECT kind, string_to_array(rule, '/')
    FROM json_each(:'settings'::json -> 'database') AS kinds (kind, all_rules), json_array_elements_text(all_rules) AS rule;

-- ---- for the functions below ----

-- Keepers are told of each call, where the server can do that. Otherwise they look by themselves.
-- Any login can fill its queue; a full one would end the call.
CREATE OR REPLACE FUNCTION tell_keepers() RETURNS void LANGUAGE plpgsql AS $$
BEGIN
    PERFORM pg_notify(channel, '') FROM news WHERE pg_notification_queue_usage() < 0.5;
EXCEPTION WHEN undefined_function OR feature_not_supported THEN
    NULL;
END $$;

-- [[path, {end of a leaf's path: value, ...}], ...]: each in place of all that stands at and below its path. No
-- path lies within another one.
CREATE OR REPLACE FUNCTION put(changes json) RETURNS void LANGUAGE plpgsql AS $$
BEGIN
    DELETE FROM leaves USING json_array_elements(changes) AS change
        WHERE path >= change ->> 0 AND path < (change ->> 0) || E'\n';
    -- A leaf above one of them becomes a branch.
    DELETE FROM leaves WHERE path = ANY (ARRAY(
        SELECT DISTINCT array_to_string(keys[:n], E'\t')
        FROM json_array_elements(changes) AS change, string_to_array(change ->> 0, E'\t') AS keys,
            generate_series(1, cardinality(keys) - 1) AS n
        WHERE change ->> 1 <> '{}'));
    -- Each change is read once, and not again for each of its leaves.
    WITH places AS MATERIALIZED (
        SELECT change ->> 0 AS place, change -> 1 AS leaves FROM json_array_elements(changes) AS change)
    INSERT INTO leaves (path, value) SELECT place || leaf.key, leaf.value::text
        FROM places, json_each(places.leaves) AS leaf
        ON CONFLICT (path) DO UPDATE SET value = excluded.value;
END $$;

-- Ends what is longer than anything that a game sends, and what would fill the disk in some days: each of the lines that a
-- login may have stands for a player, who sends a few megabytes a day. Behind "phones" stand all who play on the page: its
-- server counts for each house by itself, or a few could use up what is there for all. Each call leaves a trace, and each value
-- takes a row, with its path in four places: that counts as a thousand bytes, however short it was when it came.
CREATE OR REPLACE FUNCTION check_length(sent json, most int) RETURNS void LANGUAGE plpgsql AS $$
DECLARE
    length int := octet_length(sent::text);
    taken bigint := length + 1000 * (1 + length - octet_length(replace(sent::text, ':', '')))::bigint;
    today date := clock_timestamp() AT TIME ZONE 'UTC';
    players int := (SELECT rolconnlimit FROM pg_roles WHERE rolname = session_user);
BEGIN
    IF length > most THEN
        RAISE 'that is too much at once' USING ERRCODE = 'invalid_parameter_value';
    END IF;
    IF session_user = 'phones' THEN RETURN; END IF;
    INSERT INTO amounts AS known VALUES (session_user, pg_backend_pid() % 1000, today, taken)
        ON CONFLICT (login, line) DO UPDATE SET day = today,
            bytes = excluded.bytes + CASE WHEN known.day = today THEN known.bytes ELSE 0 END;
    IF players > 0 AND players * 20000000::bigint < (
        SELECT sum(bytes) FROM amounts AS known WHERE login = session_user AND day = today) THEN
        RAISE 'that is too much for one day' USING ERRCODE = 'invalid_parameter_value';
    END IF;
END $$;

-- The part of the path that such a rule speaks of, if one does. "*" stands for any key, "$me" for the player's own id;
-- the paid edition keeps its records under an id of its own.
CREATE OR REPLACE FUNCTION ruled_part(place text, wanted text, me text) RETURNS text LANGUAGE plpgsql STABLE AS $$
BEGIN  -- plpgsql plans it once for each line, and not with each call
    RETURN (SELECT array_to_string((string_to_array(place, E'\t'))[:cardinality(keys)], E'\t')
        FROM rules WHERE kind = wanted AND NOT EXISTS (
            SELECT FROM unnest(keys) WITH ORDINALITY AS rule (key, n)
            WHERE (CASE rule.key WHEN '*' THEN split_part(place, E'\t', n::int) <> ''
                                 WHEN '$me' THEN split_part(place, E'\t', n::int) IN (me, me || 'paid')
                                 ELSE split_part(place, E'\t', n::int) = rule.key END) IS NOT TRUE) LIMIT 1);
END $$;
CREATE OR REPLACE FUNCTION follows_rule(place text, wanted text, me text) RETURNS boolean LANGUAGE sql STABLE AS $$
    SELECT ruled_part(place, wanted, me) IS NOT NULL
$$;

-- Moves the world's clock. Only in a rehearsal are its players granted this, too.
CREATE OR REPLACE FUNCTION pass(milliseconds bigint) RETURNS void
    LANGUAGE plpgsql SECURITY DEFINER SET search_path = world, pg_temp AS $$
BEGIN
    PERFORM put(json_build_array(json_build_array(E'server\tclock', json_build_object('', milliseconds
        + coalesce((SELECT number::bigint FROM leaves WHERE path = E'server\tclock'), 0)))));
END $$;

-- All leaves at and below the path, in their order. With `order_by`, a number in each entry, or `last`, only so
-- many of the highest, its entries ascend; those without that number are the lowest. What is far longer than any game
-- makes it is left out, or nobody could read the list any more in which it stands.
CREATE OR REPLACE FUNCTION tree(place text, order_by text, last int, equal_to double precision)
    RETURNS TABLE (leaf text, value text) LANGUAGE plpgsql AS $$
DECLARE
    best text[];  -- the highest first
    ordered text[];
    next text;
    behind text := place || E'\n';
    most int := CASE WHEN last > 0 THEN last END;
    longest int := CASE WHEN follows_rule(place, 'private', NULL) THEN 1000000000 ELSE 100000 END;
BEGIN
    IF order_by = '' AND most IS NULL THEN
        RETURN QUERY SELECT l.path, l.value FROM leaves l
            WHERE l.path >= place AND l.path < place || E'\n' AND octet_length(l.value) <= longest ORDER BY l.path;
        RETURN;
    END IF;
    best := ARRAY(SELECT l.entry FROM leaves l WHERE l.list = place AND l.field = order_by AND l.number
        BETWEEN coalesce(equal_to, '-infinity') AND coalesce(equal_to, 'infinity')
        ORDER BY l.number DESC, l.entry DESC LIMIT most);
    ordered := best;
    -- From one entry's end to that of the one before: how long the list is does not matter.
    WHILE equal_to IS NULL AND coalesce(cardinality(best) < most, true) LOOP
        SELECT split_part(substr(l.path, length(place) + 2), E'\t', 1) INTO next FROM leaves l
            WHERE l.path > place AND l.path < behind ORDER BY l.path DESC LIMIT 1;
        EXIT WHEN NOT FOUND;
        behind := place || E'\t' || next;
        IF next <> ALL (ordered) THEN best := best || next; END IF;
    END LOOP;
    RETURN QUERY SELECT l.path, l.value
        FROM unnest(best) WITH ORDINALITY AS entries (key, n), LATERAL (
            SELECT * FROM leaves WHERE path >= place || E'\t' || key AND path < place || E'\t' || key || E'\n'
                AND octet_length(leaves.value) <= longest ORDER BY path LIMIT 1000) l
        ORDER BY n DESC, l.path;
END $$;

-- Ends whatever was asked in somebody else's name. An id follows from its secret, so nobody can take it from its
-- owner, not even where he has never been.
CREATE OR REPLACE FUNCTION check_caller(me text, secret text) RETURNS void LANGUAGE plpgsql AS $$
BEGIN
    IF me <> 'u' || left(encode(sha256(convert_to(coalesce(secret, ''), 'UTF8')), 'hex'), 32) THEN
        RAISE 'this is not the secret of %', me USING ERRCODE = 'insufficient_privilege';
    END IF;
END $$;

-- ---- what players may call; without an id, nobody is signed in ----

-- Milliseconds since 1970, as the world counts them.
CREATE OR REPLACE FUNCTION clock() RETURNS bigint LANGUAGE sql SECURITY DEFINER SET search_path = world, pg_temp AS $$
    SELECT (extract(epoch FROM clock_timestamp()) * 1000)::bigint
        + coalesce((SELECT number::bigint FROM leaves WHERE path = E'server\tclock'), 0)
$$;

CREATE OR REPLACE FUNCTION read(me text, secret text, place text, order_by text, last int, equal_to double precision)
    RETURNS TABLE (leaf text, value text) LANGUAGE plpgsql SECURITY DEFINER SET search_path = world, pg_temp AS $$
DECLARE
    length int := 0;
BEGIN
    PERFORM check_caller(me, secret);
    IF follows_rule(place, 'private', me)
        AND (string_to_array(place, E'\t') && ARRAY[me, me || 'paid']) IS NOT TRUE THEN
        RAISE 'this player may not read %', place USING ERRCODE = 'insufficient_privilege';
    END IF;
    -- A game still reads the record of a player who has signed out, so that one is open to all but for his address.
    FOR leaf, value IN SELECT * FROM tree(place, order_by, last, equal_to) AS found
        WHERE found.leaf NOT LIKE E'users\t%\temail' OR split_part(found.leaf, E'\t', 2) IN (me, me || 'paid') LOOP
        length := length + octet_length(leaf) + octet_length(value);
        IF length > 5000000 THEN  -- two backups, or several times the best of any list
            RAISE 'that is too much at once' USING ERRCODE = 'invalid_parameter_value';
        END IF;
        RETURN NEXT;
    END LOOP;
END $$;

-- Changes of the player's own record, all or none: [[path, {end of a leaf's path: value, ...}], ...]. Another of his
-- devices is done in less time; whoever holds his row for longer keeps only himself waiting.
CREATE OR REPLACE FUNCTION write(me text, secret text, changes json) RETURNS void LANGUAGE plpgsql SECURITY DEFINER
    SET search_path = world, pg_temp SET standard_conforming_strings = on SET lock_timeout = '2 s' AS $$
DECLARE
    change json;
    place text;
    part text;
BEGIN
    PERFORM check_length(changes, 4000000);  -- two backups; one of many years has 50,000
    PERFORM check_caller(me, secret);
    INSERT INTO accounts SELECT me WHERE me IS NOT NULL ON CONFLICT (id) DO UPDATE SET id = excluded.id;
    FOR change IN SELECT json_array_elements(changes) LOOP
        place := change ->> 0;
        IF place ~ '[\x01-\x08\x0a-\x1f\x7f.#$\[\]/]|^\t|\t\t|\t$' OR place = '' OR EXISTS (
            SELECT FROM json_object_keys(change -> 1) AS key
            WHERE key <> '' AND key !~ '^(\t[^\x01-\x1f\x7f.#$\[\]/]+)+$'
                OR octet_length(place) + octet_length(key) > 250) THEN
            RAISE '% is no path', place USING ERRCODE = 'invalid_parameter_value';
        END IF;
        -- A condition for the others: that record of his ends like this, or is empty where nothing is said.
        IF place LIKE E'unchanged\t%' AND follows_rule(substr(place, 11), 'ownRecord', me) THEN
            part := coalesce((SELECT value FROM leaves WHERE path = substr(place, 11)), '""');
            IF (CASE WHEN change -> 1 ->> '' = '' THEN part <> '""'
                ELSE right(part, length(change -> 1 ->> '') + 1) <> (change -> 1 ->> '') || '"' END) IS NOT FALSE THEN
                RAISE '% has changed', place USING ERRCODE = 'insufficient_privilege';
            END IF;
            CONTINUE;
        END IF;
        -- A log's entry is written once, and a prize has one holder. Who has not heard the answer says it again.
        part := ruled_part(place, 'addOnly', me);
        IF NOT follows_rule(place, 'ownRecord', me) AND (part IS NULL OR EXISTS (
            SELECT FROM leaves WHERE path >= part AND path < part || E'\n') AND (change -> 1)::jsonb IS DISTINCT FROM (
            SELECT jsonb_object_agg(substr(l.path, length(place) + 1), l.value::jsonb) FROM leaves l
            WHERE l.path >= place AND l.path < place || E'\n')) THEN
            RAISE 'this player may not write %', place USING ERRCODE = 'insufficient_privilege';
        END IF;
    END LOOP;
    FOR change IN SELECT json_array_elements(changes) LOOP
        IF change ->> 0 NOT LIKE E'unchanged\t%' AND NOT follows_rule(change ->> 0, 'ignored', me) THEN
            PERFORM put(json_build_array(change));
        END IF;
    END LOOP;
END $$;

-- Leaves a call for a keeper. None: nobody keeps this world at present.
CREATE OR REPLACE FUNCTION ask(me text, secret text, request json) RETURNS bigint
    LANGUAGE plpgsql SECURITY DEFINER SET search_path = world, pg_temp AS $$
DECLARE
    call bigint;
    before int;
    next int;
BEGIN
    PERFORM check_length(request, 16000);  -- a result has 1,000
    PERFORM check_caller(me, secret);
    SELECT count(*) FILTER (WHERE login = session_user), coalesce(max(turn) FILTER (WHERE login = session_user) + 1, min(turn), 0)
        INTO before, next FROM calls WHERE calls.answer IS NULL AND asked > clock_timestamp() - interval '5 s';
    IF before >= 500 THEN RAISE 'too many calls wait already' USING ERRCODE = 'invalid_parameter_value'; END IF;
    IF NOT EXISTS (SELECT FROM keepers WHERE seen > clock_timestamp() - interval '10 s') THEN RETURN NULL; END IF;
    -- Nobody misses a call that a crash has taken: whoever asked will ask again. So it does not wait for the disk.
    PERFORM set_config('synchronous_commit', 'off', true);
    INSERT INTO calls (turn, account, request) VALUES (next, coalesce(me, ''), ask.request) RETURNING number INTO call;
    PERFORM tell_keepers();
    RETURN call;
END $$;

-- None: not yet.
CREATE OR REPLACE FUNCTION answer(me text, secret text, call bigint) RETURNS text
    LANGUAGE plpgsql SECURITY DEFINER SET search_path = world, pg_temp AS $$
BEGIN
    PERFORM check_caller(me, secret);
    RETURN (SELECT c.answer FROM calls c WHERE number = call AND account = coalesce(me, ''));
END $$;

-- Games that play meanwhile find each function at its place. Those of an older world that are not among them go.
DO $$ DECLARE old regprocedure; BEGIN
    FOR old IN SELECT oid FROM pg_proc WHERE pronamespace = 'world'::regnamespace
        AND xmin <> pg_current_xact_id()::xid LOOP
        EXECUTE 'DROP FUNCTION ' || old;
    END LOOP;
END $$;

-- ---- who may do what ----

-- Every login that the server lets in may play. No role has rights of its own: whoever has such a role could drop
-- them, for all others too.
DO $$ BEGIN
    EXECUTE format('REVOKE ALL ON DATABASE %I FROM PUBLIC', current_database());
    EXECUTE format('GRANT CONNECT ON DATABASE %I TO PUBLIC', current_database());
    -- An index answers every question here, and in less time than it takes to compile one. The planner guesses
    -- badly how much lies between two paths.
    EXECUTE format('ALTER DATABASE %I SET enable_seqscan = off', current_database());
    EXECUTE format('ALTER DATABASE %I SET enable_bitmapscan = off', current_database());
    EXECUTE format('ALTER DATABASE %I SET jit = off', current_database());
    EXECUTE format('ALTER DATABASE %I SET plan_cache_mode = force_generic_plan', current_database());
    -- A game or a keeper that has frozen keeps nobody waiting.
    EXECUTE format('ALTER DATABASE %I SET idle_in_transaction_session_timeout = %L', current_database(), '30 s');
END $$;
REVOKE ALL ON SCHEMA world FROM PUBLIC;
REVOKE ALL ON ALL TABLES IN SCHEMA world FROM PUBLIC;
REVOKE ALL ON ALL FUNCTIONS IN SCHEMA world FROM PUBLIC;
GRANT USAGE ON SCHEMA world TO PUBLIC;
GRANT EXECUTE ON FUNCTION clock, read, write, ask, answer TO PUBLIC;
COMMIT;

-- Only the server's superuser may take the server's own functions from players who have a login.
SELECT rolsuper AS may, EXISTS (SELECT FROM pg_roles
        WHERE rolcanlogin AND NOT rolsuper AND rolname NOT IN (current_user, 'phones'))
    AND (has_function_privilege('public', 'pg_advisory_lock(bigint)', 'EXECUTE')
        OR current_setting('log_min_messages') <> 'fatal' OR current_setting('autovacuum_naptime')::interval > '5 s'
        OR EXISTS (SELECT FROM pg_attribute
            WHERE attrelid = 'pg_db_role_setting'::regclass AND attname = 'setconfig' AND attstorage <> 'p')
        OR EXISTS (SELECT FROM pg_class WHERE oid = 'pg_authid'::regclass AND reltoastrelid <> 0)
        OR NOT EXISTS (SELECT FROM pg_event_trigger WHERE evtname = 'only_the_host')) AS missing
    FROM pg_roles WHERE rolname = current_user \gset
\if :missing
    \if :may
        \ir players_rights.sql
    \else
        \warn 'A player can still keep the whole server busy. Its superuser has to run tools/players_rights.sql in this database.'
    \endif
\endif
