/*
 * Collects pages, scripts, resource folders and plug-in origins while the configuration loads,
 * then hands them to Vite for the dev server, the preview and the build. The locale folders and
 * public/plugins.json are read synchronously, so a missing one stops the start, and later changes
 * count only once the configuration is loaded again. Locale names end up in a constant of the page
 * code, and plug-in origins in the content policies. Workers are built with settings of their own,
 * tied to the pages by one shared object.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { defineConfig } from 'vite';
import { chunkNames, isSharedFile, workerChunks } from './scripts/chunks.ts';
import { contentPolicies } from './scripts/contentPolicy.ts';
import { lastingPages } from './scripts/lastingPages.ts';
import { finishedRecords } from './scripts/recordCode.ts';
import { relay } from './scripts/relay/plugin.ts';
import { scriptTypes } from './scripts/scriptTypes/plugin.ts';
import {
  allParts,
  classicScripts,
  earlyWorker,
  editorFiles,
  inlineFiles,
  keptFiles,
  licences,
  listedWorkers,
  loneEntries,
  oldestBrowsers,
  preloadedEngines,
  servedFolder,
  viewerFirst,
  workerFiles,
} from './scripts/vite-plugins.ts';

/**
 * Paths are resolved from the folder of this configuration, so the directory a command is started
 * in makes no difference.
 */
const root = import.meta.dirname;

/** The pages of the system. A host embeds the viewer page; the others are opened by it. */
const pages = [
  'viewer/index.html',
  'ombrel/apps/common/index.html',
  'ombrel/apps/common/linked-pictures.html',
  'ombrel/apps/common/function-sandbox.html',
  'ombrel/apps/documenteditor/main/index.html',
  'ombrel/apps/documenteditor/main/index.first.html',
  'ombrel/apps/documenteditor/main/index.pdf.html',
  'ombrel/apps/documenteditor/main/index_loader.html',
  'ombrel/apps/documenteditor/embed/index.html',
  'ombrel/apps/documenteditor/embed/index_loader.html',
  'ombrel/apps/presentationeditor/main/index.html',
  'ombrel/apps/presentationeditor/main/index.reporter.html',
  'ombrel/apps/spreadsheeteditor/main/index.html',
  'ombrel/apps/presentationeditor/embed/index.html',
  'ombrel/apps/api/documents/cache-scripts.html',
  'ombrel/apps/api/documents/preload.html',
  'ombrel/apps/api/wopi/convert-and-edit-wopi.html',
  'ombrel/apps/api/wopi/editor-wopi.html',
];

/** Scripts that pages of others load by their address. */
const scripts = {
  'ombrel/apps/api/documents/api.js': 'ombrel/apps/api/documents/api.ts',
  'ombrel/apps/api/plugins/plugin.js': 'ombrel/apps/api/plugins/plugin.ts',
  'document_editor_service_worker.js': 'ombrel/apps/api/documents/service-worker.ts',
};

/** What the editors fetch by its address. */
const resourceFolders = [
  'ombrel/apps/common/main/locale',
  'ombrel/apps/common/main/resources/alphabetletters',
  'ombrel/apps/common/main/resources/symboltable',
  'ombrel/apps/common/main/resources/help',
  'ombrel/apps/documenteditor/main/resources/help',
  'ombrel/apps/presentationeditor/main/resources/help',
  'ombrel/apps/spreadsheeteditor/main/resources/help',
  'ombrel/apps/documenteditor/main/locale',
  'ombrel/apps/presentationeditor/main/locale',
  'ombrel/apps/spreadsheeteditor/main/locale',
];

/** The languages of the interface: who asks for another one is spared the question. */
const translationFiles = resourceFolders
  .filter((folder) => folder.endsWith('/locale'))
  .flatMap((folder) => readdirSync(resolve(root, folder)).map((name) => `${folder}/${name}`));

/** Other servers that the pages work with: those of plug-ins, or a document server of one's own. */
const allowed = (process.env['ALLOWED_ORIGINS'] ?? '').split(/\s+/).filter(Boolean);

/** The plug-ins that every document has beside it. */
const { pluginsData: framed, UIpluginsData: trusted = [] } = JSON.parse(
  readFileSync(resolve(root, 'public/plugins.json'), 'utf8'),
) as { pluginsData: string[]; UIpluginsData?: string[] };
/**
 * Both kinds count alike from here on. UIpluginsData may be missing from the JSON, but pluginsData
 * may not: spreading undefined into an array throws.
 */
const pluginsData = [...framed, ...trusted];
/**
 * Only the origin is kept: scheme, host and port, without the path. An address that does not begin
 * with http: or https: gives an empty array, which flatMap drops, so it adds no origin but still
 * counts for hasServerPlugins. A malformed http address makes new URL throw and stops the start.
 */
const pluginOrigins = pluginsData.flatMap((address) => (/^https?:/.test(address) ? new URL(address).origin : []));
/**
 * The Set drops repeats, such as two plug-ins from one server, and keeps the first place of each.
 * Entries of ALLOWED_ORIGINS are compared as they were written.
 */
const origins = [...new Set([...allowed, ...pluginOrigins])];

/** How long parts of a build take says nothing to whoever only wants the pages. */
const checks = { bundlerTimings: false };

/**
 * Call this once: the page plugins take their worker files from this object, and the worker build
 * takes `noted` from the same one.
 */
const workers = workerFiles();
/**
 * Asked for by the path of the worker's source while the configuration loads, before any worker is
 * built. Two plugins use the result, one for the viewer page and one for the preload page.
 */
const converter = workers.filesOf('viewer/kvt/kvt-worker.ts');
const pdfLibrary = workers.filesOf('pravik/pdf/library/worker.ts');

/**
 * The relative base lets the built pages be served from any folder, and 'mpa' keeps Vite from
 * answering unknown paths with an index page. Values in `define` are put into the code as
 * constants, so hasServerPlugins becomes a plain true or false. Pages that are not on the disk are
 * left out of the build's input, while lastingPages gets the full list. Both servers listen on
 * this machine only.
 */
export default defineConfig({
  root,
  base: './',
  define: { hasServerPlugins: pluginsData.length > 0, translationFiles },
  appType: 'mpa',
  plugins: [
    finishedRecords(root),
    classicScripts(root, scripts),
    inlineFiles(root),
    preloadedEngines('fonts/AllFonts.js'),
    editorFiles('viewer/index.html', isSharedFile),
    earlyWorker('viewer/index.html', converter),
    listedWorkers('ombrel/apps/api/documents/preload.html', { converter, 'pdf-library': pdfLibrary }),
    allParts('ombrel/apps/api/documents/preload.html', 'parts'),
    keptFiles(),
    servedFolder(resolve(root, 'generated/fontpack'), 'fonts'),
    servedFolder(resolve(root, 'generated/languages'), 'languages'),
    servedFolder(resolve(root, 'generated/smartarts'), 'pravik/common/SmartArts'),
    servedFolder(resolve(root, 'viewer/fonts/math'), 'math-fonts'),
    ...resourceFolders.map((folder) => servedFolder(resolve(root, folder), folder)),
    licences(root, {
      freetype: 'fontengine/generated/licences/freetype.txt',
      harfbuzz: 'fontengine/generated/licences/harfbuzz.txt',
      'unicode-cldr': 'pravik/word/numbering/formats/numberWords.LICENSE',
    }),
    contentPolicies(origins),
    lastingPages(pages),
    relay(),
    viewerFirst(),
    scriptTypes({
      'scripts.d.ts': { entry: 'scripts/scriptTypes/documents.ts', engines: ['word', 'common'] },
      'scripts-presentation.d.ts': {
        entry: 'scripts/scriptTypes/presentations.ts',
        engines: ['slide', 'word', 'common'],
      },
      'scripts-pdf.d.ts': { entry: 'scripts/scriptTypes/pdfFiles.ts', engines: ['pdf', 'common'] },
    }),
  ],
  server: { host: '127.0.0.1', port: 8080 },
  preview: { host: '127.0.0.1', port: 8080 },
  worker: {
    format: 'es',
    // Vite does not apply the plugins above to worker bundles, so what those need must stand here.
    // It takes a function so that plugins can be made anew for each bundle: loneEntries() is,
    // while `noted` is read from the shared object.
    plugins: () => [loneEntries(), workers.noted],
    rolldownOptions: {
      checks,
      output: { codeSplitting: { groups: workerChunks(root) } },
    },
  },
  build: {
    outDir: 'dist',
    target: oldestBrowsers,
    chunkSizeWarningLimit: 4000,
    rolldownOptions: {
      checks,
      output: {
        codeSplitting: {
          includeDependenciesRecursively: false,
          groups: [{ name: chunkNames(root), debugName: 'pages' }],
        },
      },
      input: pages.map((page) => resolve(root, page)).filter((page) => existsSync(page)),
    },
  },
});
