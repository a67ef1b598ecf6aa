// Installs what the other scripts need and what is missing: packages, and on request a browser or a Debian package.
import { execFileSync, spawn, spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = dirname(dirname(fileURLToPath(import.meta.url)));

export function run(command, args, options = {}) {
  const result = spawnSync(command, args, { cwd: root, stdio: 'inherit', ...options });
  return result.error ? 1 : (result.status ?? 1);
}

/** The full path of a program, or undefined. */
export function which(name) {
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    const path = join(folder, name);
    if (folder && existsSync(path)) return path;
  }
  return undefined;
}

/**
 * A connection that has died would hold everything up for a quarter of an hour: what fetches something gets this long,
 * and is then begun anew.
 */
export const patience = { timeout: 240_000, killSignal: 'SIGKILL' };
const attempts = 3;
const npmOptions = [
  ...['--no-audit', '--no-fund', '--fetch-timeout=60000'],
  ...['--fetch-retries=3', '--fetch-retry-mintimeout=2000', '--fetch-retry-maxtimeout=10000'],
];

/** Older ones end in errors that say nothing of the reason. */
function needNode() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  if ((major === 20 && minor >= 19) || (major === 22 && minor >= 12) || major > 22) return;
  console.error(`Node ${process.versions.node} is too old: install 20.19, 22.12 or a newer one.`);
  process.exit(1);
}

export function installPackages() {
  needNode();
  const lock = join(root, 'package-lock.json');
  const installed = join(root, 'node_modules', '.package-lock.json');
  if (existsSync(installed) && statSync(installed).mtimeMs >= statSync(lock).mtimeMs) return;
  console.log('Installing packages…');
  const options = { ...patience, shell: process.platform === 'win32' };
  for (let attempt = 1; run('npm', ['ci', ...npmOptions], options) !== 0; attempt++)
    if (attempt === attempts) throw new Error('npm ci failed');
}

/** Installs a package that only some machines need into a folder of its own. Gives whether it worked. */
export async function installAside(name, folder) {
  const stdio = ['ignore', 'ignore', 'inherit'];
  const options = { ...patience, cwd: folder, shell: process.platform === 'win32', stdio };
  const install = () =>
    new Promise((done) => {
      const child = spawn('npm', ['install', ...npmOptions, '--loglevel=error', name], options);
      child.on('error', () => done(false));
      child.on('close', (code) => done(code === 0));
    });
  for (let attempt = 1; attempt <= attempts; attempt++) {
    rmSync(folder, { recursive: true, force: true });
    mkdirSync(folder, { recursive: true });
    writeFileSync(join(folder, 'package.json'), '{ "private": true }\n');
    if (await install()) return true;
  }
  return false;
}

let listsAreFresh = false;

/** Installs Debian packages where this process may. Returns whether it worked. */
export function aptInstall(names) {
  if (!which('apt-get') || process.getuid?.() !== 0) return false;
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  const options = { env, stdio: ['ignore', 'ignore', 'inherit'] };
  const fetched = (...args) => run('apt-get', ['-q', ...args], { ...options, ...patience }) === 0;
  if (!listsAreFresh) listsAreFresh = fetched('update') || fetched('update');
  console.log(`Installing ${names.join(', ')}…`);
  const install = ['install', '-y', '--no-install-recommends', ...names];
  // Only the fetching may be cut off: a package that is half installed would stop the next ones.
  const fetch = () => fetched(...install, '--download-only');
  return (fetch() || fetch()) && run('apt-get', ['-q', ...install], options) === 0;
}

/** The browser without a window needs half the processor time of the others, and many run side by side. */
const windowless = 'chromium-headless-shell';
const browsers = [windowless, 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

/** The browser that the browser tests use: CHROMIUM names one, else it is looked for and, where possible, installed. */
export function findChromium() {
  const find = () => process.env.CHROMIUM ?? browsers.map(which).find(Boolean);
  if (!process.env.CHROMIUM && !which(windowless)) aptInstall([windowless]);
  const found = find() ?? (aptInstall(['chromium']) ? find() : undefined);
  if (!found) throw new Error('The browser tests need Chromium: install it, or name one in the variable CHROMIUM.');
  return found;
}

/** Small programs that read what the system writes (pdftotext and the like). */
export function needTools(tools) {
  const missing = Object.entries(tools).filter(([program]) => !which(program));
  if (missing.length === 0) return;
  aptInstall([...new Set(missing.map(([, name]) => name))]);
  const lost = missing.filter(([program]) => !which(program)).map(([, name]) => name);
  if (lost.length) throw new Error(`The tests need these programs: install ${[...new Set(lost)].join(', ')}.`);
}

export function packageVersion(name) {
  return JSON.parse(readFileSync(join(root, 'node_modules', name, 'package.json'), 'utf8')).version;
}

export function output(command, args) {
  return execFileSync(command, args, { cwd: root, encoding: 'utf8' });
}
