-- For worlds whose players were given logins. What these may call in the server itself: nothing. With its functions one could fill the table of locks, so
-- that nobody else gets in, and its memory. The games need only those of the world, which run with its owner's rights.
-- The server's superuser runs this once in the database of a world, as docs/hosting.md says.
\set ON_ERROR_STOP on
SET client_min_messages = warning;
BEGIN;
DO $$ DECLARE
    host regrole := (SELECT datdba FROM pg_database WHERE datname = current_database());
    functions text := (SELECT string_agg(oid::regprocedure::text, ', ') FROM pg_proc
        WHERE pronamespace = 'pg_catalog'::regnamespace AND has_function_privilege('public', oid, 'EXECUTE'));
BEGIN
    -- A new database begins as a copy of another, and its own host has to find these in there.
    IF to_regnamespace('world') IS NULL THEN RETURN; END IF;
    IF functions IS NOT NULL THEN
        EXECUTE format('GRANT EXECUTE ON ROUTINE %s TO %s', functions, host);
        EXECUTE format('REVOKE EXECUTE ON ROUTINE %s FROM PUBLIC', functions);
    END IF;
    GRANT EXECUTE ON FUNCTION int8(int) TO PUBLIC;  -- for the number in a call that somebody writes by hand
    EXECUTE format('GRANT USAGE ON LANGUAGE sql, plpgsql TO %s', host);
    REVOKE USAGE ON LANGUAGE sql, plpgsql FROM PUBLIC;
    -- The server's log repeats whatever it has refused, however long that was, and would fill the disk.
    EXECUTE format('ALTER DATABASE %I SET log_min_messages = fatal', current_database());
    EXECUTE format('ALTER DATABASE %I SET log_min_error_statement = fatal', current_database());
END $$;

-- Whoever wants to change a table waits for it before he is refused, and all others wait behind him.
CREATE OR REPLACE FUNCTION public.only_the_host() RETURNS event_trigger LANGUAGE plpgsql
    SECURITY DEFINER SET search_path = pg_catalog, pg_temp AS $$
BEGIN
    IF session_user <> (SELECT datdba::regrole::name FROM pg_database WHERE datname = current_database())
        AND NOT (SELECT rolsuper FROM pg_roles WHERE rolname = session_user) THEN
        RAISE 'a player changes nothing here' USING ERRCODE = 'insufficient_privilege';
    END IF;
END $$;
DROP EVENT TRIGGER IF EXISTS only_the_host;
CREATE EVENT TRIGGER only_the_host ON ddl_command_start EXECUTE FUNCTION public.only_the_host();
COMMIT;

-- Everybody may change the settings and the password of his own login, and each change leaves its old row behind: in seconds,
-- long ones would fill the disk. Stored like this, they have to fit into a page of 8 kB. Whoever comes in waits for these tables.
SELECT EXISTS (SELECT FROM pg_attribute WHERE attrelid = 'pg_db_role_setting'::regclass AND attname = 'setconfig' AND attstorage <> 'p')
    OR EXISTS (SELECT FROM pg_class WHERE oid = 'pg_authid'::regclass AND reltoastrelid <> 0) AS may_be_long \gset
\if :may_be_long
    SET lock_timeout = '5 s';
    SET allow_system_table_mods = on;
    ALTER TABLE pg_db_role_setting ALTER setconfig SET STORAGE PLAIN;
    UPDATE pg_class SET reltoastrelid = 0 WHERE oid = 'pg_authid'::regclass;  -- the server ignores its columns' storage
    RESET allow_system_table_mods;
\endif

-- The short ones are swept up as often as they come.
ALTER SYSTEM SET autovacuum_naptime = '5 s';
-- Whoever only finds the port, without any login, has the server note each of his tries.
ALTER SYSTEM SET log_min_messages = panic;
SELECT pg_reload_conf() \gset
