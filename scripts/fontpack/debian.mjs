// Takes files from Debian packages without installing them, so that no rights are needed.
import { execFile } from 'node:child_process';
import { existsSync, mkdirSync, readdirSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { aptInstall, patience, which } from '../install.mjs';

const call = promisify(execFile);

/** apt-get's options for lists and a cache of its own in a folder. */
export function ownState(folder) {
  for (const name of ['lists/partial', 'cache/archives/partial']) mkdirSync(join(folder, name), { recursive: true });
  const settings = {
    'Dir::State::Lists': join(folder, 'lists'),
    'Dir::Cache': join(folder, 'cache'),
    'APT::Sandbox::User': 'root',
  };
  return Object.entries(settings).flatMap(([name, value]) => ['-o', `${name}=${value}`]);
}

/** Unpacks the packages that are not there yet, each into a folder of its name. */
export async function unpackDebianPackages(names, folder) {
  const missing = names.filter((name) => !existsSync(join(folder, name)));
  if (missing.length === 0) return;
  if (!which('apt-get') || (!which('dpkg-deb') && !aptInstall(['dpkg'])))
    throw new Error(`these Debian packages are needed, and apt-get is missing: ${missing.join(', ')}`);
  const work = join(folder, `work-${process.pid}`);
  mkdirSync(work, { recursive: true });
  const get = (...args) => call('apt-get', ['-qq', ...args], { ...patience, cwd: work });
  try {
    try {
      await get('download', ...missing);
    } catch {
      // The machine's lists are missing or old.
      const state = ownState(join(work, 'apt'));
      await get(...state, 'update');
      await get(...state, 'download', ...missing);
    }
    for (const name of missing) {
      const archive = readdirSync(work).find((file) => file.startsWith(`${name}_`));
      await call('dpkg-deb', ['-x', archive, name], { cwd: work });
      if (!existsSync(join(folder, name))) renameSync(join(work, name), join(folder, name));
    }
  } catch (error) {
    throw new Error(`Debian's ${missing.join(', ')} could not be fetched: ${String(error.stderr ?? error).trim()}`);
  } finally {
    rmSync(work, { recursive: true, force: true });
  }
}
