import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { unpackDebianPackages } from '../../scripts/fontpack/debian.mjs';
import type { FontStream } from '../index.ts';

const store = join(import.meta.dirname, '..', '..', '.cache', 'test-fonts');

/** A font for tests: a file of a Debian package, which is unpacked and not installed. */
export function testFont(packageName: string, file: string): FontStream {
  unpackDebianPackages([packageName], store);
  const folder = join(store, packageName);
  const found = readdirSync(folder, { recursive: true, encoding: 'utf8' }).find((path) => path.endsWith(`/${file}`));
  if (!found) throw new Error(`${packageName} has no ${file}`);
  const data = new Uint8Array(readFileSync(join(folder, found)));
  return { data, size: data.length };
}

export const liberationSans = (): FontStream => testFont('fonts-liberation', 'LiberationSans-Regular.ttf');
