// Where the sources of FreeType and HarfBuzz come from: a folder that the variable FONTENGINE_SOURCES names, else
// Debian's source packages, else the libraries' own releases.
import { execFile } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join, posix } from 'node:path';
import { promisify } from 'node:util';
import { gunzipSync } from 'node:zlib';
import { ownState } from '../fontpack/debian.mjs';
import { aptInstall, patience, which } from '../install.mjs';

const names = ['freetype', 'harfbuzz'];
const call = promisify(execFile);

/** A folder of a library within another, which may carry a version in its name. */
function libraryFolders(folder) {
  const entries = existsSync(folder) ? readdirSync(folder, { withFileTypes: true }) : [];
  const found = names.map((name) =>
    entries.find((entry) => !entry.isFile() && (entry.name === name || entry.name.startsWith(`${name}-`))),
  );
  if (!found.every(Boolean)) return undefined;
  return Object.fromEntries(names.map((name, index) => [name, join(folder, found[index].name)]));
}

// ---------------------------------------------------------------------------------------------------------------------
// Debian

/** Lines for the source packages beside each Debian archive that this machine uses. */
async function sourceLines(get) {
  const format = '$(ORIGIN)|$(REPO_URI) $(RELEASE) $(COMPONENT)';
  const { stdout } = await get('indextargets', '--format', format, 'Created-By: Packages');
  const lines = stdout
    .split('\n')
    .filter((line) => /^(Debian|Ubuntu)\|/.test(line))
    .map((line) => `deb-src ${line.slice(line.indexOf('|') + 1)}\n`);
  return [...new Set(lines)].join('');
}

/** Fetches the source packages with lists of their own, so that the system's stay as they are. */
async function fetchFromDebian(folder, work) {
  if (!which('apt-get') || (!which('dpkg-source') && !aptInstall(['dpkg-dev']))) return false;
  const apt = join(work, 'apt');
  rmSync(apt, { recursive: true, force: true });
  const state = ownState(apt);
  const get = (...args) => call('apt-get', ['-qq', ...args], { ...patience, cwd: folder });
  try {
    let lines = await sourceLines(get);
    if (!lines) {
      // The machine has no package lists yet.
      await get(...state, 'update');
      lines = await sourceLines((...args) => get(...state, ...args));
    }
    const list = join(apt, 'sources.list');
    writeFileSync(list, lines);
    const own = [...state, '-o', `Dir::Etc::SourceList=${list}`, '-o', 'Dir::Etc::SourceParts=/dev/null'];
    await get(...own, 'update');
    await get(...own, 'source', ...names);
    return true;
  } catch (error) {
    console.log(`Debian's source packages cannot be had here: ${String(error.stderr ?? error).trim()}`);
    return false;
  } finally {
    rmSync(apt, { recursive: true, force: true });
  }
}

// ---------------------------------------------------------------------------------------------------------------------
// Releases

/**
 * Each archive may be packed anew by its host: the checksum is that of the files taken from it, their names included.
 * `needs` says which these are, as a pattern, or as a file and all that it includes.
 */
export const releases = [
  {
    name: 'freetype',
    version: '2.12.1',
    addresses: [
      'https://download.savannah.gnu.org/releases/freetype/freetype-2.12.1.tar.gz',
      'https://downloads.sourceforge.net/project/freetype/freetype2/2.12.1/freetype-2.12.1.tar.gz',
    ],
    pattern:
      /^(include\/.*\.h|src\/(autofit|base|cff|ps\w+|sfnt|smooth|raster|truetype)\/[\w-]+\.[ch]|docs\/FTL\.TXT)$/,
    checksum: '0d8564d2ecc36a093f83d2ae2ad8277ec5863615ad25ace2450c304d6e7c3b24',
  },
  {
    name: 'harfbuzz',
    version: '6.0.0',
    addresses: ['https://github.com/harfbuzz/harfbuzz/archive/refs/tags/6.0.0.tar.gz'],
    pattern: /^COPYING$/,
    root: 'src/harfbuzz.cc',
    checksum: '787561632737ff7f520d4256ada27382482c34bb1e337b5bd6039a5c7bd3fde0',
  },
];

/** The files of a tar archive by their names, less the folder that all of them are in. */
export function readTar(bytes) {
  const files = new Map();
  const text = (from, length) => bytes.toString('utf8', from, from + length).replace(/\0.*$/s, '');
  let longName;
  for (let at = 0; at + 512 <= bytes.length && bytes[at] !== 0; ) {
    const size = Number.parseInt(text(at + 124, 12).trim(), 8);
    const kind = text(at + 156, 1) || '0';
    const content = bytes.subarray(at + 512, at + 512 + size);
    if (kind === 'L') longName = text(at + 512, size);
    else if (kind === 'x') longName = /(?:^|\n)\d+ path=(.*)\n/.exec(content.toString('utf8'))?.[1];
    else {
      const prefix = text(at + 257, 5) === 'ustar' ? text(at + 345, 155) : '';
      const name = longName ?? (prefix ? `${prefix}/${text(at, 100)}` : text(at, 100));
      if (kind === '0') files.set(name.slice(name.indexOf('/') + 1), content);
      longName = undefined;
    }
    at += 512 + Math.ceil(size / 512) * 512;
  }
  return files;
}

/** The names of a file and of all that it names in quotes, to include it: paths from itself. */
function included(files, name, found = new Set()) {
  const content = files.get(name);
  if (!content || found.has(name)) return found;
  found.add(name);
  for (const [, path] of content.toString('utf8').matchAll(/^\s*#.*"([^"\n]+)"/gm))
    included(files, posix.join(posix.dirname(name), path), found);
  return found;
}

/** The files of an archive that a release needs; throws where they are not the expected ones. */
export function takeFiles(archive, { name, pattern, root, checksum }) {
  const all = readTar(gunzipSync(archive));
  const wanted = root ? included(all, root) : new Set();
  const files = [...all]
    .filter(([path]) => wanted.has(path) || pattern.test(path))
    .sort(([a], [b]) => (a < b ? -1 : 1));
  const hash = createHash('sha256');
  for (const [path, content] of files) hash.update(`${path}\0${content.length}\0`).update(content);
  const found = hash.digest('hex');
  if (found !== checksum) throw new Error(`the archive of ${name} has other files than expected (${found})`);
  return files;
}

/** Fetches a release from the first address that has it, and writes its files into a folder. */
export async function fetchRelease(release, folder) {
  const reasons = [];
  for (const address of release.addresses) {
    try {
      const response = await fetch(address, { signal: AbortSignal.timeout(120_000) });
      if (!response.ok) throw new Error(`the answer was ${response.status}`);
      for (const [path, content] of takeFiles(Buffer.from(await response.arrayBuffer()), release)) {
        const target = join(folder, `${release.name}-${release.version}`, path);
        mkdirSync(dirname(target), { recursive: true });
        writeFileSync(target, content);
      }
      return;
    } catch (error) {
      reasons.push(`${address}: ${error.cause?.message ?? error.message}`);
    }
  }
  throw new Error(reasons.join('\n'));
}

/** The folders of both libraries. */
export async function getSources(work) {
  const given = process.env.FONTENGINE_SOURCES;
  if (given) {
    const folders = libraryFolders(given);
    if (!folders) throw new Error(`FONTENGINE_SOURCES names ${given}, which has no folders freetype and harfbuzz.`);
    return folders;
  }
  const target = join(work, 'sources');
  const kept = libraryFolders(target);
  if (kept) return kept;
  console.log('Fetching the sources of FreeType and HarfBuzz…');
  const fresh = join(work, 'fetching');
  const empty = () => {
    rmSync(fresh, { recursive: true, force: true });
    mkdirSync(fresh, { recursive: true });
  };
  empty();
  if (!(await fetchFromDebian(fresh, work))) {
    empty();
    try {
      for (const release of releases) await fetchRelease(release, fresh);
    } catch (error) {
      throw new Error(
        `The sources of the font engine could not be fetched:\n${error.message}\n` +
          'Put FreeType and HarfBuzz into a folder, name it in the variable FONTENGINE_SOURCES, and start again.',
      );
    }
  }
  rmSync(target, { recursive: true, force: true });
  renameSync(fresh, target);
  return libraryFolders(target);
}
