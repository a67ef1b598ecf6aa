/*
 * Runs fetchRelease against a local server that sends one tar archive built by hand, and looks at
 * what lands on disk. Both tests share the server, the folder and the release that beforeAll sets
 * up; the second changes only a copy of the release.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { fetchRelease, type Release } from './sources.mjs';

/** One entry of a tar archive. */
function entry(name: string, text: string, kind = '0'): Buffer {
  const content = Buffer.from(text);
  // A header of 512 bytes, then the text filled up to whole blocks: 8 bytes of text make 1024 in
  // all, an empty text 512.
  const bytes = Buffer.alloc(512 + Math.ceil(content.length / 512) * 512);
  bytes.write(name);
  bytes.write(`${content.length.toString(8).padStart(11, '0')}\0`, 124);
  bytes.write(`${kind}ustar\0`, 156);
  content.copy(bytes, 512);
  return bytes;
}

/**
 * Its 167 characters outgrow the 100 of a tar header's name field, so an `x` entry of 177 bytes
 * names it: 10 more for the length, the blank, `path=` and the line break.
 */
const longPath = `lib-1.0/src/${'deep/'.repeat(30)}far.h`;
const archive = gzipSync(
  Buffer.concat([
    entry('pax_global_header', '52 comment=0123456789012345678901234567890123456789\n', 'g'),
    entry('lib-1.0/', '', '5'),
    entry('lib-1.0/COPYING', 'free'),
    entry('lib-1.0/src/all.cc', `#include "near.cc"\n  #  define LIST "${longPath.slice('lib-1.0/src/'.length)}"\n`),
    entry('lib-1.0/src/near.cc', '#include <stdlib.h>\n'),
    entry('lib-1.0/src/other.cc', 'never asked for'),
    entry('header', `${longPath.length + 10} path=${longPath}\n`, 'x'),
    entry('cut off', 'int far;\n'),
    Buffer.alloc(1024),
  ]),
);

let server: Server;
let folder: string;
let release: Release;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'sources-'));
  server = createServer((request, response) => {
    // The body is the same archive, so only the status can make fetchRelease go on to the next
    // address.
    if (request.url !== '/lib.tar.gz') response.statusCode = 503;
    response.end(archive);
  });
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  release = {
    name: 'lib',
    version: '1.0',
    addresses: [`${address}/busy.tar.gz`, `${address}/lib.tar.gz`],
    pattern: /^COPYING$/,
    root: 'src/all.cc',
    checksum: '70c9ea5014009201ec9b8e8036956bfec860a67758fd72020e8397d40f537c96',
  };
});

afterAll(() => {
  server.close();
  rmSync(folder, { recursive: true, force: true });
});

test('a release gives the files that are compiled, from the first address that has it', async () => {
  await fetchRelease(release, folder);
  const library = join(folder, 'lib-1.0');
  const files = readdirSync(library, { recursive: true, withFileTypes: true }).filter((file) => file.isFile());
  expect(files.map(({ name }) => name).sort()).toEqual(['COPYING', 'all.cc', 'far.h', 'near.cc']);
  expect(readFileSync(join(folder, longPath), 'utf8')).toBe('int far;\n');
});

test('a release with other files than expected is refused, and nothing of it is written', async () => {
  // The new version gives the copy a folder name of its own, which the first test's files cannot
  // be mistaken for.
  const changed = { ...release, version: '1.1', checksum: '0'.repeat(64) };
  // The message joins the reasons of both addresses, the 503 of the first included, so only a part
  // is compared.
  await expect(fetchRelease(changed, folder)).rejects.toThrow('other files than expected');
  expect(readdirSync(folder)).not.toContain('lib-1.1');
});
