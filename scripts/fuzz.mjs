// Damages small files of every format, converts, opens, lays out and saves them, and prints each failure with the file
// that shows it. Letters that one wrong tag costs without a word are a failure, too:
//   npm run fuzz -- [--seed N] [--number N] [--time SECONDS] [--limit SECONDS] [--jobs N] [FILE|FOLDER…]
// The same seed gives the same files. Without files it takes its own. One that takes longer than the limit has failed.
import { fork } from 'node:child_process';
import { mkdirSync, readdirSync, rmSync, statSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { extname, join, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { bundle } from './bundle.mjs';
import { installPackages, root } from './install.mjs';
import { prepare } from './prepare.mjs';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    seed: { type: 'string', default: '1' },
    number: { type: 'string', default: '100000' },
    time: { type: 'string', default: '60' },
    limit: { type: 'string', default: '10' },
    jobs: { type: 'string', default: String(Math.max(1, Math.floor(availableParallelism() / 2))) },
  },
});
const {
  seed,
  number: count,
  time: seconds,
  limit,
  jobs,
} = Object.fromEntries(Object.entries(values).map(([name, text]) => [name, Number(text)]));
const files = positionals.flatMap((path) => {
  const full = resolve(process.env.INIT_CWD ?? '.', path);
  return statSync(full).isDirectory() ? readdirSync(full).map((name) => join(full, name)) : [full];
});

installPackages();
await prepare();
const program = await bundle('tests/fuzz/run.ts');
const folder = join(root, '.cache', 'fuzz');
mkdirSync(folder, { recursive: true });

const end = Date.now() + seconds * 1000;
/** The failures by where they happened: each is shown once, and counted. */
const failures = new Map();
let done = 0;
/** How much of its letters each file shows that has one wrong tag. */
const shares = [];

function fail(path, text) {
  const lines = text.split('\n').filter((line) => !line.includes('node:'));
  const place = lines
    .slice(0, 3)
    .join('\n')
    .replace(/:\d+:\d+\)?/g, '');
  const known = failures.get(place);
  if (known) {
    known.count++;
    rmSync(path);
    return;
  }
  failures.set(place, { count: 1, path });
  console.log(`\n${path}\n${lines.slice(0, 8).join('\n')}`);
}

/** One worker after the other, each of which goes on where the one before it ended. */
function work(job) {
  return new Promise((finished) => {
    const start = (first) => {
      let next = first;
      let current;
      let timer;
      let errors = '';
      let isEnded = false;
      const child = fork(program, {
        execArgv: ['--max-old-space-size=1000'],
        stdio: ['ignore', 'ignore', 'pipe', 'ipc'],
      });
      child.stderr.on('data', (data) => (errors = (errors + data).slice(-4000)));
      child.on('message', ({ number, path, failure, share, isDone }) => {
        clearTimeout(timer);
        current = isDone ? undefined : path;
        next = number + jobs;
        if (isDone) {
          done++;
          if (failure) fail(path, failure);
          if (share !== undefined) shares.push(share);
          isEnded = Date.now() > end || next >= count;
          if (isEnded) child.kill('SIGKILL');
        } else
          timer = setTimeout(() => {
            current = undefined;
            fail(path, `${extname(path)}: takes more than ${limit} seconds`);
            child.kill('SIGKILL');
          }, limit * 1000);
      });
      child.on('exit', () => {
        clearTimeout(timer);
        if (current && isEnded) rmSync(current, { force: true });
        else if (current) fail(current, `${extname(current)}: the program broke off\n${errors}`);
        if (next === first && !current) console.log(errors);
        else if (Date.now() < end && next < count) {
          start(next);
          return;
        }
        finished();
      });
      child.send({ seed, first, step: jobs, folder, files });
    };
    start(job);
  });
}

try {
  await Promise.all(Array.from({ length: jobs }, (_, job) => work(job)));
} finally {
  rmSync(program);
}
const percent = (part) => `${((100 * part) / Math.max(shares.length, 1)).toFixed(1)} %`;
const allShown = shares.filter((share) => share === 1).length;
const sum = shares.reduce((one, other) => one + other, 0);
console.log(
  `\n${shares.length} files with one wrong tag: ${percent(allShown)} show all letters, ${percent(sum)} of all arrive`,
);
console.log(`${done} files with the seed ${seed}: ${failures.size} kinds of failure`);
for (const [place, { count: times, path }] of failures) console.log(`${times} × ${place.split('\n')[0]}   ${path}`);
process.exit(failures.size ? 1 : 0);
