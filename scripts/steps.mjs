// Does random things with a document, many at a time, and prints the fewest that break a rule:
//   npm run steps -- FIELD [FILES…] [--seed N] [--steps N] [--time SECONDS] [--limit SECONDS] [--again FILE]
// The fields are those modules of tests/steps that can "run"; some begin with given files. With --again it does the steps of a
// file, which it has printed before.
import { fork } from 'node:child_process';
import { existsSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { bundle } from './bundle.mjs';
import { installPackages, root } from './install.mjs';
import { prepare } from './prepare.mjs';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    seed: { type: 'string', default: '1' },
    steps: { type: 'string', default: '40' },
    time: { type: 'string', default: '60' },
    limit: { type: 'string', default: '60' },
    again: { type: 'string' },
  },
});
const [field, ...files] = positionals;
const module = `tests/steps/${field}.ts`;
if (!field || !existsSync(join(root, module))) {
  const folder = join(root, 'tests/steps');
  const isField = (name) => /^export (?:async )?function run\b/m.test(readFileSync(join(folder, name), 'utf8'));
  const fields = readdirSync(folder)
    .filter(isField)
    .map((name) => name.replace('.ts', ''));
  console.log(`npm run steps -- FIELD: one of ${fields.join(', ')}`);
  process.exit(1);
}

installPackages();
await prepare();
const program = await bundle(module);
process.on('exit', () => rmSync(program, { force: true }));

let worker;
/** Lets the worker do steps, or as many as wanted of a seed. Answers them with the rule that they break. */
function attempt(order) {
  worker ??= fork(join(root, 'scripts/stepsWorker.mjs'), [program, ...files], {
    execArgv: ['--max-old-space-size=3000'],
  });
  const current = worker;
  return new Promise((done) => {
    const end = (result) => {
      clearTimeout(timer);
      current.removeAllListeners();
      done(result);
    };
    let steps = [];
    const lose = (broken) => {
      worker = undefined;
      end({ steps, broken });
    };
    const timer = setTimeout(() => {
      current.kill('SIGKILL');
      lose(`time: takes longer than ${values.limit} s`);
    }, values.limit * 1000);
    current.on('message', (told) => {
      ({ steps } = told);
      if (told.isFull) {
        current.kill();
        worker = undefined;
      }
      if (told.isDone) end(told);
    });
    current.once('exit', (code) => lose(`end: the process ends with ${code}`));
    current.send(order);
  });
}

const ruleOf = (broken) => broken?.slice(0, broken.indexOf(':'));

/** Leaves out what isn't needed to break the same rule. */
async function fewest(found) {
  let { steps, broken } = found;
  for (let size = Math.ceil(steps.length / 2); size > 0; size = size > 1 ? Math.ceil(size / 2) : 0) {
    for (let at = 0; at < steps.length; ) {
      const fewer = steps.toSpliced(at, size);
      const result = await attempt({ steps: fewer });
      if (ruleOf(result.broken) === ruleOf(broken)) ({ steps, broken } = { steps: fewer, broken: result.broken });
      else at += size;
    }
  }
  return { steps, broken };
}

function show({ steps, broken }) {
  console.log(steps.map((step) => `  ${JSON.stringify(step)}`).join(',\n'));
  console.log(broken?.slice(0, 3000) ?? 'breaks no rule');
}

if (values.again) {
  const text = readFileSync(resolve(process.env.INIT_CWD ?? '.', values.again), 'utf8');
  show(await attempt({ steps: JSON.parse(`[${text}]`) }));
} else {
  const end = Date.now() + values.time * 1000;
  let runs = 0;
  let failures = 0;
  for (let seed = Number(values.seed); Date.now() < end; seed++, runs++) {
    const found = await attempt({ seed, count: Number(values.steps) });
    if (!found.broken) continue;
    failures++;
    console.log(`\nseed ${seed}: ${found.broken.slice(0, 200).split('\n')[0]}`);
    show(found.steps.length ? await fewest(found) : found);
  }
  console.log(`\n${runs} runs, ${failures} of them broke a rule.`);
  process.exitCode = failures ? 1 : 0;
}
worker?.kill();
