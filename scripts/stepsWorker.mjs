// Does the steps of scripts/steps.mjs with a field's program.
import { pathToFileURL } from 'node:url';

const program = pathToFileURL(process.argv[2]).href;

/** Each person has an engine of their own, and keeps it. */
const engines = new Map();
const engineOf = (name) => {
  const engine = engines.get(name) ?? import(`${program}?${name}`);
  engines.set(name, engine);
  return engine;
};

/** Whole numbers below a count, the same for the same seed. */
function randomOf(first) {
  let seed = (first * 7919) % 2147483647;
  return (count) => {
    seed = (seed * 48271) % 2147483647;
    return seed % count;
  };
}

/** Documents leave more and more behind them, until the process does little else than look for room. It ends before that. */
const mostMemory = 1e9;

process.on('message', async ({ seed, count, steps }) => {
  const field = await engineOf('');
  const random = randomOf(seed ?? 1);
  const all = steps ?? Array.from({ length: count }, () => field.anyStep(random));
  process.send({ steps: all });
  let broken;
  try {
    broken = await field.run(all, engineOf);
  } catch (error) {
    broken = `error: ${error instanceof Error ? error.stack : error}`;
  }
  process.send({ steps: all, broken, isDone: true, isFull: process.memoryUsage().heapUsed > mostMemory });
});
