// What the pages need beside their modules: scripts and folders of a fixed address.
import { cpSync, createReadStream, existsSync, statSync } from 'node:fs';
import { dirname, extname, join, resolve, sep } from 'node:path';
import { build, type Plugin } from 'vite';

/** One plain script made of a module and all that it imports. */
async function bundle(root: string, source: string, minify: boolean): Promise<string> {
  const result = await build({
    root,
    configFile: false,
    logLevel: 'error',
    define: { __BUILD_HASH__: JSON.stringify(process.env['BUILD_HASH'] ?? '{{HASH}}') },
    build: {
      write: false,
      target: 'es2022',
      minify,
      lib: { entry: resolve(root, source), formats: ['iife'], name: 'script' },
    },
  });
  const [output] = [result].flat();
  if (!output || !('output' in output)) throw new Error(`${source} gave no script`);
  return output.output[0].code;
}

/** Scripts that other pages load by their address, by the module each is made from. */
export function classicScripts(root: string, scripts: Record<string, string>): Plugin {
  return {
    name: 'classic-scripts',
    configureServer(server) {
      server.middlewares.use(async (request, response, next) => {
        const name = new URL(request.url ?? '', 'http://server').pathname.slice(1);
        const source = Object.hasOwn(scripts, name) ? scripts[name] : undefined;
        if (!source) {
          next();
          return;
        }
        try {
          const code = await bundle(root, source, false);
          response.setHeader('Content-Type', 'text/javascript');
          response.end(code);
        } catch (error) {
          next(error);
        }
      });
    },
    async generateBundle() {
      for (const [fileName, source] of Object.entries(scripts)) {
        this.emitFile({ type: 'asset', fileName, source: await bundle(root, source, true) });
      }
    },
  };
}

/** Puts a script into its page, where it runs before the first paint: `<script data-inline src="./first.ts"></script>`. */
export function inlineScripts(root: string): Plugin {
  let minify = false;
  return {
    name: 'inline-scripts',
    configResolved({ command }) {
      minify = command === 'build';
    },
    transformIndexHtml: {
      order: 'pre',
      async handler(page, { filename }) {
        let result = page;
        for (const [tag, source] of page.matchAll(/<script data-inline src="([^"]+)"><\/script>/g)) {
          const code = await bundle(root, resolve(dirname(filename), source!), minify);
          result = result.replace(tag, () => `<script>${code.replaceAll('</script', '<\\/script')}</script>`);
        }
        return result;
      },
    },
  };
}

const contentTypes: Record<string, string> = { '.json': 'application/json', '.js': 'text/javascript' };

/** Serves a folder under an address, and copies it into the build. */
export function servedFolder(folder: string, address: string): Plugin {
  return {
    name: `served-${address}`,
    configureServer(server) {
      server.middlewares.use(`/${address}`, (request, response, next) => {
        const name = decodeURIComponent(new URL(request.url ?? '', 'http://server').pathname);
        const path = resolve(folder, `.${name}`);
        if (!path.startsWith(resolve(folder) + sep) || !existsSync(path) || !statSync(path).isFile()) {
          next();
          return;
        }
        response.setHeader('Content-Type', contentTypes[extname(name)] ?? 'application/octet-stream');
        createReadStream(path).pipe(response);
      });
    },
    writeBundle({ dir }) {
      if (dir && existsSync(folder)) cpSync(folder, join(dir, address), { recursive: true });
    },
  };
}
