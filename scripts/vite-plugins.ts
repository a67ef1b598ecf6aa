// What the pages need beside their modules: scripts and folders of a fixed address.
import { cpSync, createReadStream, existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { dirname, extname, join, posix, resolve, sep } from 'node:path';
import { build, type Connect, type HtmlTagDescriptor, type Plugin } from 'vite';

/** What the pages need at least. The README names them, too. */
export const oldestBrowsers = ['chrome111', 'firefox128', 'ios16.4', 'safari16.4'];

/** One plain script made of a module and all that it imports. */
async function bundle(root: string, source: string, minify: boolean): Promise<string> {
  const result = await build({
    root,
    configFile: false,
    logLevel: 'error',
    define: { __BUILD_HASH__: JSON.stringify(process.env['BUILD_HASH'] ?? '{{HASH}}') },
    build: {
      write: false,
      target: oldestBrowsers,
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

/**
 * Puts into a page what it names: a script that runs before the first paint, `<script data-inline src="./first.ts"></script>`, and
 * what several pages begin with, `<template data-inline src="./body.html"></template>`.
 */
export function inlineFiles(root: string): Plugin {
  let minify = false;
  return {
    name: 'inline-files',
    configResolved({ command }) {
      minify = command === 'build';
    },
    transformIndexHtml: {
      order: 'pre',
      async handler(page, { filename }) {
        let result = page.replaceAll(/<template data-inline src="([^"]+)"><\/template>/g, (_tag, source: string) =>
          readFileSync(resolve(dirname(filename), source), 'utf8'),
        );
        for (const [tag, source] of page.matchAll(/<script data-inline src="([^"]+)"><\/script>/g)) {
          const code = await bundle(root, resolve(dirname(filename), source!), minify);
          result = result.replace(tag, () => `<script>${code.replaceAll('</script', '<\\/script')}</script>`);
        }
        return result;
      },
    },
  };
}

/** What an editor's page loads by itself only after its interface has begun: the engine and what its fonts need. */
const isOfEngine = (module: string | null): boolean =>
  module !== null && /\/pravik\/(?:\w+|cell\/api)\/index\.ts$/.test(module);
/** One module of the model brings most of the others: an interface that names it comes late. */
const isEngine = (module: string): boolean => /\/pravik\/word\/(?:api\/kwe_docs_api|run\/ParaRun)\.ts$/.test(module);
const engineFiles = /^assets\/fontengine-.*\.wasm$/;

/**
 * Browsers keep what they made of a script, but not from one that a page asks for ahead of time to one that it runs at
 * once. An editor's page asks ahead for its own scripts, so that it shares those of the viewer and of other editors.
 */
const readAhead = (scripts: string): string =>
  scripts.replaceAll(
    /<script type="module" crossorigin src=("[^"]+")><\/script>/g,
    '<link rel="modulepreload" crossorigin href=$1>',
  ) + scripts;

/**
 * Names the files of its engine in each editor's page, so that they come beside those of the interface; with them the list
 * of the fonts.
 */
export function preloadedEngines(fontList: string): Plugin {
  return {
    name: 'preloaded-engines',
    transformIndexHtml: {
      order: 'post',
      handler(page, { path, bundle, chunk }) {
        if (!bundle || !chunk) return [];
        const named = new Set<string>();
        const engine = new Set<string>();
        const walk = (name: string, found: Set<string>): void => {
          const item = bundle[name];
          if (item?.type !== 'chunk' || named.has(name) || engine.has(name)) return;
          if (found === named && item.moduleIds.some(isEngine)) throw new Error(`${path} begins with its engine`);
          found.add(name);
          for (const other of item.imports) walk(other, found);
          for (const other of item.dynamicImports) {
            const target = bundle[other];
            if (target?.type !== 'chunk') continue;
            // A page that can become any editor gets the files of most when that is known. Texts are the most usual: their
            // interface is wanted before the engine.
            if (target.facadeModuleId?.endsWith('/documenteditor/main/start.ts')) later.unshift(other);
            else if (isOfEngine(target.facadeModuleId)) later.push(other);
          }
        };
        const later: string[] = [];
        walk(chunk.fileName, named);
        for (const name of later) walk(name, engine);
        if (engine.size === 0) return [];
        const wasm = Object.keys(bundle).filter((name) => engineFiles.test(name));
        const link = (rel: string, name: string, attributes = {}) => ({
          tag: 'link',
          attrs: { rel, href: posix.relative(posix.dirname(path), `/${name}`), ...attributes },
          injectTo: 'head' as const,
        });
        return {
          html: page.replace(/(?:[ \t]*<script type="module" crossorigin src="[^"]+"><\/script>\s*)+/, readAhead),
          tags: [
            ...[...engine].map((name) => link('modulepreload', name, { crossorigin: true })),
            ...wasm.map((name) => link('preload', name, { as: 'fetch', crossorigin: true })),
            link('preload', fontList, { as: 'script' }),
          ],
        };
      },
    },
  };
}

/**
 * Names in a page, within a template, the files that editors share: the page puts them into its head when it has time for
 * them. Editors in its frames then find them read.
 */
export function editorFiles(page: string, isShared: (name: string) => boolean): Plugin {
  return {
    name: 'editor-files',
    transformIndexHtml: {
      order: 'post',
      handler(_page, { path, bundle }) {
        if (path !== `/${page}` || !bundle) return [];
        const links = Object.values(bundle).flatMap((item) => {
          if (item.type !== 'chunk' || !isShared(item.name)) return [];
          const href = posix.relative(posix.dirname(path), `/${item.fileName}`);
          return [{ tag: 'link', attrs: { rel: 'modulepreload', href, crossorigin: true } }];
        });
        return [{ tag: 'template', attrs: { id: 'editor-files' }, children: links, injectTo: 'head' }];
      },
    },
  };
}

/** The files of a worker: those that it begins with, and all that it may load. */
interface WorkerFiles {
  readonly early: readonly string[];
  readonly all: readonly string[];
}

/** Notes the files of workers, while these are built, for the pages that name them. The plug-in belongs to the workers. */
export function workerFiles(): { noted: Plugin; filesOf(worker: string): () => WorkerFiles } {
  const found = new Map<string, WorkerFiles>();
  const noted: Plugin = {
    name: 'worker-files',
    generateBundle(_options, bundle) {
      const early = new Set<string>();
      const add = (name: string): void => {
        const item = bundle[name];
        if (item?.type !== 'chunk' || early.has(name)) return;
        early.add(name);
        for (const other of item.imports) add(other);
      };
      const start = Object.values(bundle).find((item) => item.type === 'chunk' && item.isEntry);
      if (start?.type !== 'chunk' || !start.facadeModuleId) return;
      add(start.fileName);
      found.set(start.facadeModuleId, { early: [...early], all: Object.keys(bundle) });
    },
  };
  const filesOf = (worker: string) => (): WorkerFiles => {
    const [, files] = [...found].find(([module]) => module.endsWith(`/${worker}`)) ?? [];
    if (!files) throw new Error(`no page starts ${worker}`);
    return files;
  };
  return { noted, filesOf };
}

const linksFrom = (page: string, rel: string, names: readonly string[]): HtmlTagDescriptor[] =>
  names.map((name) => ({
    tag: 'link',
    attrs: { rel, href: posix.relative(posix.dirname(page), `/${name}`), crossorigin: true },
    injectTo: 'head',
  }));

/**
 * Has a page start its worker before its own modules have come, as `window.earlyWorker`. What that begins with is named in
 * the head, so that it comes beside the page's own files and before those that the page asks for: a worker finds out one by
 * one what it needs.
 */
export function earlyWorker(page: string, files: () => WorkerFiles): Plugin {
  return {
    name: 'early-worker',
    transformIndexHtml: {
      order: 'post',
      handler(html, { path, bundle }) {
        if (path !== `/${page}` || !bundle) return [];
        const { early } = files();
        const address = JSON.stringify(posix.relative(posix.dirname(path), `/${early[0]}`));
        // One that can't be loaded is tried again by whoever needs it.
        const start = `var earlyWorker = new Worker(${address}, { type: 'module' }); earlyWorker.onerror = () => { earlyWorker = null; };`;
        return {
          html: html.replace('<title>', () => `<script>${start}</script>\n    <title>`),
          tags: linksFrom(path, 'modulepreload', early),
        };
      },
    },
  };
}

/** Names in a page, within templates, all that workers may load: who brings that ahead of time finds it nowhere else. */
export function listedWorkers(page: string, workers: Readonly<Record<string, () => WorkerFiles>>): Plugin {
  return {
    name: 'listed-workers',
    transformIndexHtml: {
      order: 'post',
      handler: (_page, { path, bundle }) =>
        path === `/${page}` && bundle
          ? Object.entries(workers).map(([id, files]) => ({
              tag: 'template',
              attrs: { id },
              children: linksFrom(path, 'prefetch', files().all),
              injectTo: 'head',
            }))
          : [],
    },
  };
}

/** Where words are divided, each language for itself: who writes in one has it by then. */
const isDictionary = (module: string): boolean => module.includes('/hyphen/patterns/');

/** Names in a page, within a template, all scripts and styles that pages load at any time: dialogs, panels, the slide show. */
export function allParts(page: string, id: string): Plugin {
  return {
    name: 'all-parts',
    transformIndexHtml: {
      order: 'post',
      handler(_page, { path, bundle }) {
        if (path !== `/${page}` || !bundle) return [];
        // What a page begins with may stand in the page itself.
        const parts = Object.values(bundle).filter((item) =>
          item.type === 'chunk' ? !item.isEntry && !item.moduleIds.some(isDictionary) : item.fileName.endsWith('.css'),
        );
        const names = parts.map(({ fileName }) => fileName);
        return [{ tag: 'template', attrs: { id }, children: linksFrom(path, 'prefetch', names), injectTo: 'head' }];
      },
    },
  };
}

const hashedName = /^\/assets\/[^/?]+-[\w-]{8}\.\w+$/;

/**
 * Lets browsers keep the files whose names tell what they hold. They ask for none of them again then, and keep what they
 * made of the scripts, too: that is a good part of the time in which a document opens.
 */
export function keptFiles(): Plugin {
  return {
    name: 'kept-files',
    configurePreviewServer({ config, middlewares }) {
      const folder = resolve(config.root, config.build.outDir);
      middlewares.use((request, response, next) => {
        const name = request.url ?? '';
        if (hashedName.test(name) && existsSync(join(folder, name)))
          response.setHeader('Cache-Control', 'public, max-age=31536000, immutable');
        next();
      });
    },
  };
}

const toViewer: Connect.NextHandleFunction = ({ url }, response, next) => {
  if (url === '/') response.writeHead(302, { Location: '/viewer/index.html' }).end();
  else next();
};

/** Who opens the server's bare address finds the viewer. */
export const viewerFirst = (): Plugin => ({
  name: 'viewer-first',
  configureServer: ({ middlewares }) => void middlewares.use(toViewer),
  configurePreviewServer: ({ middlewares }) => void middlewares.use(toViewer),
});

const isLicence = /^(?:licen[cs]e|copying|notice)/i;

/** The packages that the pages are made of, with the texts of their licences: what only builds and tests is not handed on. */
function packageLicences(root: string): [name: string, text: string][] {
  const { packages } = JSON.parse(readFileSync(join(root, 'package-lock.json'), 'utf8')) as {
    packages: Record<string, { version?: string; license?: string; dev?: boolean; optional?: boolean }>;
  };
  const used = Object.entries(packages).filter(([path, { dev, optional }]) => path && !dev && !optional);
  return used.map(([path, { version, license }]) => {
    const name = path.slice(path.lastIndexOf('node_modules/') + 'node_modules/'.length);
    const files = readdirSync(join(root, path)).filter((file) => isLicence.test(file));
    const texts = files.map((file) => readFileSync(join(root, path, file), 'utf8').trim());
    return [name, [`${name} ${version}, ${license}`, ...texts, ''].join('\n\n')];
  });
}

/** Puts the licences of all that the build hands on beside it, each in one file. `others` are those of no package. */
export function licences(root: string, others: Record<string, string>): Plugin {
  return {
    name: 'licences',
    generateBundle() {
      const texts = new Map(packageLicences(root));
      for (const [name, file] of Object.entries(others)) texts.set(name, readFileSync(resolve(root, file), 'utf8'));
      for (const [name, source] of texts)
        this.emitFile({ type: 'asset', fileName: `licences/${name.replace('@', '').replace('/', '-')}.txt`, source });
    },
  };
}

const contentTypes: Record<string, string> = {
  '.json': 'application/json',
  '.js': 'text/javascript',
  '.html': 'text/html',
  '.css': 'text/css',
};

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

/**
 * Keeps what a worker begins with out of the files that it loads later: some browsers run the script that a worker was
 * started with once more when a module imports it, and everything in it is there twice.
 */
export function loneEntries(): Plugin {
  return {
    name: 'lone-entries',
    options: (options) => ({ ...options, preserveEntrySignatures: 'strict' }),
  };
}
