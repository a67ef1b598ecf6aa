// What a page may load and run. A document can name addresses, and no page is to ask them.
import { createHash } from 'node:crypto';
import type { Plugin } from 'vite';

const inlineScript = /<script(?![^>]*\ssrc=)[^>]*>([\s\S]*?)<\/script>/g;

const hashOf = (script: string): string => `'sha256-${createHash('sha256').update(script).digest('base64')}'`;

/** The policy of a page with these inline scripts. `origins` are other servers that it works with. */
export function contentPolicy(scripts: readonly string[], origins: readonly string[]): string {
  const own = ["'self'", ...origins].join(' ');
  return [
    "default-src 'none'",
    `script-src ${[own, "'wasm-unsafe-eval'", ...new Set(scripts.map(hashOf))].join(' ')}`,
    // What a script sets on an element counts as inline.
    `style-src ${own} 'unsafe-inline'`,
    ...['img', 'media', 'connect'].map((kind) => `${kind}-src ${own} blob: data:`),
    ...['font', 'worker', 'frame'].map((kind) => `${kind}-src ${own} blob:`),
    "base-uri 'none'",
    "form-action 'none'",
  ].join('; ');
}

/** Writes the policy into every built page that has none of its own. It must come after all that changes pages. */
export function contentPolicies(origins: readonly string[]): Plugin {
  return {
    name: 'content-policies',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(page) {
        if (page.includes('http-equiv="Content-Security-Policy"')) return page;
        const scripts = Array.from(page.matchAll(inlineScript), ([, script]) => script!);
        const policy = contentPolicy(scripts, origins);
        // It holds for what follows it; the encoding must stand near the start of the file.
        const start = /<head>\s*<meta charset="[^"]*" ?\/?>/;
        if (!start.test(page)) throw new Error('a page begins with its encoding');
        return page.replace(
          start,
          (tag) => `${tag}\n    <meta http-equiv="Content-Security-Policy" content="${policy}" />`,
        );
      },
    },
  };
}
