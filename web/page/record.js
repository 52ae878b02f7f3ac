// The player's record on this phone: the files below /record, kept in the browser's database by blocks. All
// that changed since the last time goes there in one transaction, so the next start finds the state of one
// moment, however the page was ended.
const blockSize = 4096;

const record = {
    isReadable: true, // or there is one, but the browser does not open it
    fault: '', // why nothing can be written at the moment: 'full', 'closed'
    lost() {}, // another window plays on with it
    files: new Map(), // as they lie in the database, Uint8Arrays by path

    async open() {
        try {
            await this.begin();
        } catch (fault) {
            console.error('The record cannot be opened:', fault);
            this.files.clear();
            // One that cannot be read must not look like none.
            this.isReadable = !memory.get('has played');
            this.fault = hasNoRoom(fault) ? 'full' : 'closed';
        }
        navigator.storage?.persist?.();
    },

    // Where the phone was full when he came it happens later, and a game that has begun meanwhile takes no older one's place.
    async begin(isLate) {
        await this.withRoom(() => this.connect());
        if (isLate && this.files.size) this.isReadable = false;
        if (!this.isReadable) throw new Error('there was a record');
        await this.withRoom(() => this.takeOver());
        memory.set('has played', 'yes');
    },

    async connect() {
        const opening = indexedDB.open('record', 1);
        opening.onupgradeneeded = () => {
            for (const store of ['turns', 'sizes', 'blocks']) opening.result.createObjectStore(store);
        };
        this.database = await new Promise((done, fail) => {
            opening.onsuccess = () => done(opening.result);
            opening.onerror = () => fail(opening.error);
        });
        const reading = this.database.transaction(['sizes', 'blocks']);
        const [sizes, blocks] = [reading.objectStore('sizes'), reading.objectStore('blocks')];
        const found = [sizes.getAllKeys(), sizes.getAll(), blocks.getAllKeys(), blocks.getAll()];
        await this.end(reading);
        const [paths, lengths, places, bytes] = found.map((request) => request.result);
        this.files = new Map(paths.map((path, i) => [path, new Uint8Array(lengths[i])]));
        places.forEach(([path, at], i) => this.files.get(path).set(bytes[i], at));
    },

    // Ends the turn of whoever had the record before: a window that sleeps through that wakes up with an old
    // state, and must not write it any more.
    async takeOver() {
        const taking = this.change();
        const turns = taking.objectStore('turns');
        turns.getAllKeys(IDBKeyRange.upperBound(Infinity)).onsuccess = ({ target }) => {
            const before = target.result.pop() ?? 0;
            this.turn = before + 1;
            turns.delete(before);
            turns.put('', this.turn);
            turns.put('has ended', [before]);
        };
        await this.end(taking);
    },

    // Before anything fails for want of room, the game's own files go.
    async withRoom(act) {
        for (;;) {
            try {
                return await act();
            } catch (fault) {
                if (!hasNoRoom(fault) || !self.caches || !(await makeRoom())) throw fault;
                await pause(1000); // the browser counts it a little later
            }
        }
    },

    change() {
        return this.database.transaction(['turns', 'sizes', 'blocks'], 'readwrite', { durability: 'strict' });
    },
    end(transaction) {
        return new Promise((done, fail) => {
            transaction.oncomplete = done;
            transaction.onabort = () => fail(transaction.error);
        });
    },

    // Writes what has changed below /record. One writing at a time, and once more for what came meanwhile.
    async keep() {
        this.isAsked = true;
        if (this.isWriting || !this.isReadable) return;
        this.isWriting = true;
        while (this.isAsked && !this.hasEnded) {
            this.isAsked = false;
            try {
                if (!this.turn) await this.begin(true);
                await this.withRoom(() => this.write()).catch((fault) => this.writeAgain(fault));
                this.fault = '';
            } catch (fault) {
                console.error('The record cannot be written:', fault);
                this.fault = hasNoRoom(fault) ? 'full' : 'closed';
                this.isAsked = true;
                await pause(5000);
            }
        }
        this.isWriting = false;
        if (this.hasEnded) this.lost();
    },

    // Some browsers close the database while the phone sleeps.
    async writeAgain(fault) {
        if (this.hasEnded) return;
        if (hasNoRoom(fault)) throw fault;
        this.database.close();
        await this.connect();
        await this.write();
    },

    async write() {
        const now = new Map();
        this.collect('/record', now);
        const gone = [...this.files.keys()].filter((path) => !now.has(path));
        const changed = [];
        for (const [path, bytes] of now) {
            const before = this.files.get(path);
            const places = [];
            for (let at = 0; at < bytes.length; at += blockSize)
                if (!isSame(bytes, before, at)) places.push(at);
            if (places.length || before?.length !== bytes.length) {
                changed.push({ path, bytes, before, places });
            } else {
                now.set(path, before);
                free(bytes); // some browsers let hundreds of these lie
            }
        }
        if (!gone.length && !changed.length) return;

        const writing = this.change();
        const [turns, sizes, blocks] = ['turns', 'sizes', 'blocks'].map((name) => writing.objectStore(name));
        // Where the turn has ended this fails, and with it all that follows.
        turns.add('', [this.turn]).onerror = ({ target }) => {
            this.hasEnded = target.error.name === 'ConstraintError';
        };
        turns.delete([this.turn]);
        for (const path of gone) {
            sizes.delete(path);
            blocks.delete(IDBKeyRange.bound([path], [path, Infinity]));
        }
        for (const { path, bytes, places } of changed) {
            sizes.put(bytes.length, path);
            blocks.delete(IDBKeyRange.bound([path, bytes.length], [path, Infinity]));
            for (const at of places) blocks.put(bytes.slice(at, at + blockSize), [path, at]);
        }
        writing.commit?.(); // the page may have no other moment
        await this.end(writing);
        this.files = now;
        for (const { before } of changed) free(before);
    },

    collect(folder, files) {
        for (const name of FS.readdir(folder)) {
            const path = folder + '/' + name;
            if (name === '.' || name === '..') continue;
            if (FS.isDir(FS.stat(path).mode)) this.collect(path, files);
            else files.set(path, FS.readFile(path));
        }
    },
};

function isSame(bytes, before, at) {
    const end = Math.min(at + blockSize, bytes.length);
    if (!before || Math.min(at + blockSize, before.length) !== end) return false;
    while (at < end && bytes[at] === before[at]) ++at;
    return at === end;
}
