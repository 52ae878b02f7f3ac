// node --experimental-websocket crowd.js LINK COUNT: so many phones have a result at the same moment, and look at the
// ranking. Tells how long they wait; fails when one of them gets no answer.
const { createHash } = require('crypto');
const [link, count] = [process.argv[2], Number(process.argv[3])];
const run = Date.now().toString(36);

class Phone {
    constructor(number) {
        this.secret = `${run} ${number}`;
        this.id = 'u' + createHash('sha256').update(this.secret).digest('hex').slice(0, 32);
        this.waiting = new Map();
    }
    connect() {
        return new Promise((done, fail) => {
            this.line = new WebSocket(link);
            this.line.onopen = done;
            this.line.onclose = this.line.onerror = () => {
                fail(new Error('the line is closed'));
                for (const { fail } of this.waiting.values()) fail(new Error('the line broke'));
            };
            this.line.onmessage = ({ data }) => {
                const answer = JSON.parse(data);
                if (!answer.number) return;  // it is still at work
                const { done, fail } = this.waiting.get(answer.number);
                this.waiting.delete(answer.number);
                'refused' in answer ? fail(new Error(answer.refused)) : done(answer.value);
            };
        });
    }
    ask(call) {
        const number = this.waiting.size + 1;
        return new Promise((done, fail) => {
            this.waiting.set(number, { done, fail });
            this.line.send(JSON.stringify({ ...call, number, secret: this.secret }));
        });
    }
    async play(season) {
        const list = `trial-of-god-ranking/${season}`;
        const result = { uid: this.id, username: 'Guest', country: 'us', 'season-id': season, highest_damage: Math.floor(Math.random() * 1e6) + 1 };
        await this.ask({ ask: { update: { [`${list}/${this.id}`]: result }, once: 1 } });
        const ranking = await this.ask({ read: { path: list, order: 'highest_damage', last: 100 } });
        if (Object.keys(ranking).length < Math.min(count, 100)) throw new Error('the ranking is too short');
    }
}

async function meet() {
    const phones = Array.from({ length: count }, (_, number) => new Phone(number));
    for (let at = 0; at < count; at += 200) await Promise.all(phones.slice(at, at + 200).map((phone) => phone.connect()));
    const season = await phones[0].ask({ read: { path: 'curr-session-trial-of-god/seasonid' } });
    const faults = new Map();
    const waits = [];
    await Promise.all(phones.map(async (phone) => {
        const begun = Date.now();
        try {
            await phone.play(season);
            waits.push(Date.now() - begun);
        } catch ({ message }) {
            faults.set(message, (faults.get(message) ?? 0) + 1);
        }
    }));
    waits.sort((a, b) => a - b);
    const part = (share) => (waits[Math.floor(share * (waits.length - 1))] / 1000).toFixed(2) + ' s';
    console.log(`${waits.length} of ${count} phones: half within ${part(0.5)}, 95 of 100 within ${part(0.95)}, the last ${part(1)}`);
    for (const [fault, times] of faults) console.log(`${times} times: ${fault}`);
    process.exit(faults.size ? 1 : 0);
}
meet().catch((fault) => (console.error(fault.message ?? fault), process.exit(1)));
