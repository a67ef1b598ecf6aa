// People who work in one document all need the version of the pages that began. It stays there after an update.
import { createHash } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';

const apiScript = 'ombrel/apps/api/documents/api.js';
const viewer = 'viewer/index.html';
const versionMark = '<meta name="tembrel:version" content="';

/**
 * Puts each page of a build beside itself under a name with its version, as `index-0123456789ab.html`, and tells the viewer
 * that version. The script that opens editors lies there, too: under such a name it opens those of the same version.
 */
export function lastingPages(pages: readonly string[]): Plugin {
  return {
    name: 'lasting-pages',
    writeBundle: {
      order: 'post',
      handler({ dir }) {
        if (!dir) return;
        const read = (name: string): string => readFileSync(join(dir, name), 'utf8');
        const files = new Map([apiScript, ...pages].map((name) => [name, read(name)]));
        const hash = createHash('sha256');
        for (const text of files.values()) hash.update(text);
        const version = hash.digest('hex').slice(0, 12);
        const marked = files.get(viewer)?.replace(versionMark, `${versionMark}${version}`);
        if (!marked?.includes(version)) throw new Error(`${viewer} has no place for its version`);
        writeFileSync(join(dir, viewer), marked);
        files.set(viewer, marked.replaceAll('/api.js"', `/api-${version}.js"`));
        for (const [name, text] of files) writeFileSync(join(dir, name.replace(/(?=\.\w+$)/, `-${version}`)), text);
      },
    },
  };
}
