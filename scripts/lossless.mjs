// What do files lose when they are opened, changed a little and saved? Tells it by element, most frequent first:
//   npm run lossless -- [--edit NAME] [--added] [--save FOLDER] FILE|FOLDER…
// Edits are those of tests/lossless/edits.ts. With --added it tells what the saved files say and the others did not. The
// saved files can be kept to look into them.
import { execFile } from 'node:child_process';
import { mkdirSync, readdirSync, rmSync, statSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { basename, join, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { bundle } from './bundle.mjs';
import { installPackages } from './install.mjs';
import { prepare } from './prepare.mjs';

const { values: options, positionals } = parseArgs({
  allowPositionals: true,
  options: { edit: { type: 'string', default: 'letter' }, save: { type: 'string' }, added: { type: 'boolean' } },
});
/** Where npm was called. */
const callersFolder = process.env.INIT_CWD ?? '.';
/**
 * Leaves out names that begin with ~ or a dot, such as the lock file ~$report.docx, and lets
 * templates and files with macros through. It sifts folders only: a file that is named directly is
 * measured whatever its name.
 */
const isOffice = (name) => /^[^~.].*\.(do[ct]|xl[st]|pp[ts]|pot)[xm]$/i.test(name);
const files = positionals.flatMap((path) => {
  const full = resolve(callersFolder, path);
  if (!statSync(full).isDirectory()) return [full];
  return readdirSync(full)
    .filter(isOffice)
    .map((name) => join(full, name))
    .sort();
});
if (!files.length) {
  console.log('npm run lossless -- [--edit NAME] [--added] [--save FOLDER] FILE|FOLDER…');
  process.exit(1);
}

installPackages();
await prepare();
const program = await bundle('tests/lossless/run.ts');

/**
 * Each file gets a process of its own, so that a crash or a hang costs only that file. A failed
 * run does not reject the promise but gives a string with the reason, and the workers below tell
 * it from a result by that type.
 */
const measure = (file) =>
  new Promise((done) => {
    const output = options.save ? [join(resolve(callersFolder, options.save), basename(file))] : [];
    // Without --added an empty string keeps that argument's place, so that the path to save to
    // stays at the same position.
    const arguments_ = [program, file, options.edit, options.added ? 'added' : '', ...output];
    const settings = { timeout: 120_000, maxBuffer: 2 ** 28 };
    execFile(process.execPath, arguments_, settings, (error, text, errors) => {
      if (!error) done(JSON.parse(text.slice(text.lastIndexOf('\n', text.length - 2))));
      else if (error.killed) done('takes more than two minutes');
      else done(errors.match(/^\w*Error.*(\n +at .*){0,3}/m)?.[0] ?? errors);
    });
  });

const show = ({ count, part, what, example }) =>
  `${String(count).padStart(7)}  ${part}: ${what}${example ? `   ${example}` : ''}`.slice(0, 180);

if (options.save) mkdirSync(resolve(callersFolder, options.save), { recursive: true });
const sums = new Map();
const queue = [...files];
try {
  const work = async () => {
    // All workers take from one queue. Nothing can come between reading and removing in shift, so
    // no file is measured twice.
    for (let file = queue.shift(); file; file = queue.shift()) {
      const losses = await measure(file);
      if (!losses) continue;
      if (typeof losses === 'string') {
        console.log(`\n${basename(file)}: FAILED\n${losses}`);
        continue;
      }
      console.log(`\n${basename(file)}: ${losses.length}`);
      const shown = losses.slice(0, files.length === 1 ? 200 : 8);
      for (const loss of shown) console.log(show(loss));
      if (shown.length < losses.length) console.log(`     …  ${losses.length - shown.length} more`);
      for (const loss of losses) {
        const key = `${loss.part} ${loss.what}`;
        // The first loss of a kind lends its example to the sum. The count starts at zero because
        // the next step adds this loss too: 3 in one file and 4 in another give 7.
        const sum = sums.get(key) ?? { ...loss, count: 0, files: [] };
        sum.count += loss.count;
        sum.files.push(basename(file));
        sums.set(key, sum);
      }
    }
  };
  await Promise.all(Array.from({ length: Math.max(1, Math.floor(availableParallelism() / 2)) }, work));
} finally {
  rmSync(program);
}
if (files.length > 1) {
  console.log(`\nIn all ${files.length} files: ${sums.size} kinds of loss, those in most files first`);
  // Spread counts before number: a loss with 5 cases in two files stands above one with 900 in a
  // single file.
  const all = [...sums.values()].sort((one, other) => other.files.length - one.files.length || other.count - one.count);
  for (const sum of all) console.log(`${String(sum.files.length).padStart(3)} files ${show(sum)}`);
}
