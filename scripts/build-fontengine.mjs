// Builds the font engine: FreeType and HarfBuzz behind fontengine/native/engine.c, in one WebAssembly file.
// Runs when the file is missing or when anything it is made of has changed.
import { createHash } from 'node:crypto';
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { availableParallelism } from 'node:os';
import { basename, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { getCompiler } from './fontengine/compiler.mjs';
import { getSources } from './fontengine/sources.mjs';
import { root } from './install.mjs';

const native = join(root, 'fontengine', 'native');
const target = join(root, 'fontengine', 'generated', 'fontengine.wasm');
const stamp = `${target}.stamp`;
const work = join(root, '.cache', 'fontengine');

const freetypeFiles = [
  'base/ftbase',
  'base/ftinit',
  'base/ftbitmap',
  'base/ftdebug',
  'autofit/autofit',
  'truetype/truetype',
  'cff/cff',
  'psaux/psaux',
  'psnames/psnames',
  'pshinter/pshinter',
  'sfnt/sfnt',
  'smooth/smooth',
  'raster/raster',
];

function hashOf(...parts) {
  const hash = createHash('sha256');
  for (const part of parts) hash.update(part).update('\0');
  return hash.digest('hex').slice(0, 16);
}

/** What the module is made of: the native files, and the scripts that compile them. */
function currentHash() {
  const scripts = [fileURLToPath(import.meta.url), join(root, 'scripts', 'fontengine', 'compiler.mjs')];
  const files = readdirSync(native)
    .sort()
    .map((file) => join(native, file));
  return hashOf(...[...scripts, ...files].map((file) => readFileSync(file)));
}

function isUpToDate() {
  return existsSync(target) && existsSync(stamp) && readFileSync(stamp, 'utf8') === currentHash();
}

/** How C and C++ are compiled. Jumps out of deep calls, which FreeType makes, become exceptions of WebAssembly. */
const machine = ['-target', 'wasm32-wasi', '-mcpu=generic+exception_handling', '-mllvm', '-wasm-enable-sjlj'];
// -Os would make shaping four times slower.
const common = [...machine, '-O2', '-DNDEBUG', '-fno-sanitize=undefined'];

/** HarfBuzz names all its files in one. In parts, of which its largest file is one, they are compiled side by side. */
function harfbuzzParts(folder) {
  const files = readFileSync(join(folder, 'src', 'harfbuzz.cc'), 'utf8').match(/#include "hb-.*"/g);
  const partOf = (file, index) => (file.includes('hb-ot-layout.cc') ? 3 : index % 3);
  return [0, 1, 2, 3].map((part) => {
    const path = join(work, `harfbuzz-${part + 1}.cc`);
    writeFileSync(path, files.filter((file, index) => partOf(file, index) === part).join('\n'));
    return path;
  });
}

/** Compiles each file whose object is missing, several at a time, and returns the objects. */
async function compile(compiler, { freetype, harfbuzz }) {
  const includes = [`-I${native}`, `-I${freetype}/include`, `-I${harfbuzz}/src`];
  const freetypeFlags = [
    '-DFT2_BUILD_LIBRARY',
    '-DFT_CONFIG_MODULES_H=<ftmodule.h>',
    '-DFT_CONFIG_OPTIONS_H=<ftconfig.h>',
  ];
  const harfbuzzFlags = [
    '-DHB_LEAN',
    '-DHB_NO_MT',
    '-DHB_CONFIG_OVERRIDE_H=<hbconfig.h>',
    '-std=c++11',
    '-fno-exceptions',
    '-fno-rtti',
  ];
  const jobs = [
    ...harfbuzzParts(harfbuzz).map((file) => ({ file, flags: harfbuzzFlags })),
    { file: `${native}/engine.c`, flags: ['-Wall', ...freetypeFlags] },
    // Else the compiler makes of calloc's body a call of calloc.
    { file: `${native}/memory.c`, flags: ['-Wall', '-fno-builtin-malloc', '-fno-builtin-calloc'] },
    { file: `${native}/library.c`, flags: ['-Wall', '-fno-builtin'] },
    ...freetypeFiles.map((name) => ({
      file: `${freetype}/src/${name}.c`,
      // The smooth rasteriser flattens curves with 64-bit numbers on the processors it knows; WebAssembly has them too.
      // Without this, pixels differ from those of other computers.
      flags: name === 'smooth/smooth' ? [...freetypeFlags, '-D__aarch64__'] : freetypeFlags,
    })),
    // The C library has the jumps' own functions only for programs that are compiled with them as a whole.
    { file: `${compiler.library}/src/setjmp/wasm32/rt.c`, flags: [] },
  ];
  const headers = readdirSync(native)
    .filter((file) => file.endsWith('.h'))
    .map((file) => readFileSync(join(native, file)));
  const objects = join(work, 'objects');
  mkdirSync(objects, { recursive: true });
  const outputs = jobs.map(({ file, flags }) => {
    const hash = hashOf(file, ...common, ...flags, ...headers, readFileSync(file));
    return join(objects, `${basename(file)}-${hash}.o`);
  });
  const waiting = jobs
    .map((job, index) => ({ ...job, output: outputs[index] }))
    .filter((job) => !existsSync(job.output));
  const worker = async () => {
    for (let job = waiting.shift(); job; job = waiting.shift()) {
      const language = job.file.endsWith('.cc') ? 'c++' : 'cc';
      await compiler.run([language, ...common, ...job.flags, ...includes, '-c', '-o', `${job.output}.part`, job.file]);
      renameSync(`${job.output}.part`, job.output);
    }
  };
  await Promise.all(Array.from({ length: availableParallelism() }, worker));
  for (const old of readdirSync(objects)) {
    if (!outputs.includes(join(objects, old))) rmSync(join(objects, old), { force: true });
  }
  return outputs;
}

/** The stack comes first, so that all data lie between its end and the heap. */
const linking = [
  ...['wasm-ld', '-O2', '--strip-all', '--no-entry', '--stack-first', '-z', 'stack-size=1048576'],
  ...['--export=__heap_base', '--export=__stack_pointer'],
];

/** The compiler's own C library is left out: it takes longer to compile than all the rest. */
async function link(compiler, objects) {
  const output = join(work, 'fontengine.wasm');
  await compiler.run([...linking, '-o', output, ...objects]);
  mkdirSync(join(target, '..'), { recursive: true });
  renameSync(output, target);
}

/** The licences that go with the module wherever it is handed on. */
function copyLicences({ freetype, harfbuzz }) {
  const folder = join(target, '..', 'licences');
  mkdirSync(folder, { recursive: true });
  copyFileSync(join(freetype, 'docs', 'FTL.TXT'), join(folder, 'freetype.txt'));
  copyFileSync(join(harfbuzz, 'COPYING'), join(folder, 'harfbuzz.txt'));
}

function isAlive(pid) {
  try {
    process.kill(pid, 0);
    return true;
  } catch {
    return false;
  }
}

/** Lets one process build while others wait for it. */
async function alone(task) {
  const lock = join(work, 'lock');
  mkdirSync(work, { recursive: true });
  for (;;) {
    try {
      writeFileSync(lock, String(process.pid), { flag: 'wx' });
      break;
    } catch (error) {
      if (error.code !== 'EEXIST') throw error;
      const owner = existsSync(lock) ? Number(readFileSync(lock, 'utf8')) : 0;
      if (owner && !isAlive(owner)) rmSync(lock, { force: true });
      else await new Promise((done) => setTimeout(done, 200));
    }
  }
  try {
    await task();
  } finally {
    rmSync(lock, { force: true });
  }
}

export async function ensureFontEngine() {
  if (isUpToDate()) return;
  await alone(async () => {
    if (isUpToDate()) return;
    const started = Date.now();
    const [compiler, sources] = await Promise.all([getCompiler(work), getSources(work)]);
    console.log('Building the font engine…');
    const hash = currentHash();
    await link(compiler, await compile(compiler, sources));
    copyLicences(sources);
    writeFileSync(stamp, hash);
    const size = Math.round(readFileSync(target).length / 1024);
    console.log(`The font engine is ready: ${size} KB in ${((Date.now() - started) / 1000).toFixed(0)} s.`);
  });
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  await ensureFontEngine().catch((error) => {
    console.error(error.message);
    process.exitCode = 1;
  });
}
