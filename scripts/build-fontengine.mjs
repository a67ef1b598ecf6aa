// Builds the font engine: FreeType and HarfBuzz, from Debian's source packages, behind fontengine/native/engine.c, in
// one WebAssembly file. Runs when the file is missing or when anything it is made of has changed.
import { execFileSync, spawn } from 'node:child_process';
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
import { ownState } from './fontpack/debian.mjs';
import { aptInstall, root, which } from './install.mjs';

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

/** What the module is made of: this script and the native files. */
function currentHash() {
  const files = readdirSync(native).sort();
  return hashOf(readFileSync(fileURLToPath(import.meta.url)), ...files.map((file) => readFileSync(join(native, file))));
}

function isUpToDate() {
  return existsSync(target) && existsSync(stamp) && readFileSync(stamp, 'utf8') === currentHash();
}

function needCompiler() {
  const tools = { emcc: 'emscripten', 'dpkg-source': 'dpkg-dev' };
  const missing = () => Object.keys(tools).filter((program) => !which(program));
  if (missing().length) aptInstall(missing().map((program) => tools[program]));
  if (missing().length)
    throw new Error(
      `The font engine cannot be built here: install Debian's ${missing()
        .map((program) => tools[program])
        .join(' and ')} and start again.`,
    );
}

/** Lines for the source packages beside each Debian archive that this machine uses. */
function sourceLines(get) {
  const format = '$(ORIGIN)|$(REPO_URI) $(RELEASE) $(COMPONENT)';
  const lines = get('indextargets', '--format', format, 'Created-By: Packages')
    .split('\n')
    .filter((line) => /^(Debian|Ubuntu)\|/.test(line))
    .map((line) => `deb-src ${line.slice(line.indexOf('|') + 1)}\n`);
  return [...new Set(lines)].join('');
}

/** Fetches the libraries' sources with lists of their own, so that the system's stay as they are. */
function fetchSources() {
  const sources = join(work, 'sources');
  if (!existsSync(sources)) {
    console.log('Fetching the sources of FreeType and HarfBuzz…');
    const fresh = join(work, 'fetching');
    const apt = join(work, 'apt');
    for (const folder of [fresh, apt]) rmSync(folder, { recursive: true, force: true });
    mkdirSync(fresh, { recursive: true });
    const state = ownState(apt);
    const get = (...args) =>
      execFileSync('apt-get', ['-qq', ...args], { cwd: fresh, encoding: 'utf8', stdio: ['ignore', 'pipe', 'pipe'] });
    try {
      let lines = sourceLines(get);
      if (!lines) {
        // The machine has no package lists yet.
        get(...state, 'update');
        lines = sourceLines((...args) => get(...state, ...args));
      }
      const list = join(apt, 'sources.list');
      writeFileSync(list, lines);
      const own = [...state, '-o', `Dir::Etc::SourceList=${list}`, '-o', 'Dir::Etc::SourceParts=/dev/null'];
      get(...own, 'update');
      get(...own, 'source', 'freetype', 'harfbuzz');
    } catch (error) {
      throw new Error(`The sources of the font engine could not be fetched: ${String(error.stderr ?? error).trim()}`);
    }
    renameSync(fresh, sources);
    rmSync(apt, { recursive: true, force: true });
  }
  const find = (name) =>
    join(
      sources,
      readdirSync(sources).find((entry) => entry.startsWith(`${name}-`)),
    );
  return { freetype: find('freetype'), harfbuzz: find('harfbuzz') };
}

function emcc(args) {
  return new Promise((done, fail) => {
    const child = spawn('emcc', args, { cwd: work, stdio: ['ignore', 'ignore', 'pipe'] });
    let text = '';
    child.stderr.on('data', (data) => (text += data));
    child.on('error', fail);
    child.on('close', (code) => {
      if (code === 0) done();
      else fail(new Error(`emcc failed on ${basename(args.at(-1))}:\n${text}`));
    });
  });
}

/** Compiles each file whose object is missing, several at a time, and returns the objects. */
async function compile({ freetype, harfbuzz }) {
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
    { file: `${harfbuzz}/src/harfbuzz.cc`, flags: harfbuzzFlags },
    { file: `${native}/engine.c`, flags: ['-Wall', ...freetypeFlags] },
    ...freetypeFiles.map((name) => ({
      file: `${freetype}/src/${name}.c`,
      // The smooth rasteriser flattens curves with 64-bit numbers on the processors it knows; WebAssembly has them too.
      // Without this, pixels differ from those of other computers.
      flags: name === 'smooth/smooth' ? [...freetypeFlags, '-D__aarch64__'] : freetypeFlags,
    })),
  ];
  const headers = readdirSync(native)
    .filter((file) => file.endsWith('.h'))
    .map((file) => readFileSync(join(native, file)));
  const objects = join(work, 'objects');
  mkdirSync(objects, { recursive: true });
  const outputs = jobs.map(({ file, flags }) => {
    const hash = hashOf(file, ...flags, ...headers, readFileSync(file));
    return join(objects, `${basename(file)}-${hash}.o`);
  });
  const waiting = jobs
    .map((job, index) => ({ ...job, output: outputs[index] }))
    .filter((job) => !existsSync(job.output));
  const worker = async () => {
    for (let job = waiting.shift(); job; job = waiting.shift()) {
      // -Os would make shaping four times slower.
      await emcc(['-O2', '-DNDEBUG', ...job.flags, ...includes, '-c', '-o', `${job.output}.part`, job.file]);
      renameSync(`${job.output}.part`, job.output);
    }
  };
  await Promise.all(Array.from({ length: availableParallelism() }, worker));
  for (const old of readdirSync(objects)) {
    if (!outputs.includes(join(objects, old))) rmSync(join(objects, old), { force: true });
  }
  return outputs;
}

async function link(objects) {
  const settings = ['ALLOW_MEMORY_GROWTH=1', 'INITIAL_MEMORY=4194304', 'TOTAL_STACK=1048576', 'FILESYSTEM=0'];
  const output = join(work, 'fontengine.wasm');
  await emcc([
    '-O2',
    '--no-entry',
    ...settings.flatMap((setting) => ['-s', setting]),
    // With the stack below the data, running out of it traps and overwrites nothing.
    '-Wl,--stack-first,--export=__heap_base',
    '-o',
    output,
    ...objects,
  ]);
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
    needCompiler();
    const sources = fetchSources();
    console.log('Building the font engine…');
    const hash = currentHash();
    await link(await compile(sources));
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
