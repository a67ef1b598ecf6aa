// How the modules of the pages are packed into files: a few large ones load faster than many small ones.

interface ModuleGraph {
  getModuleInfo(id: string): {
    readonly importedIds: readonly string[];
    readonly dynamicallyImportedIds: readonly string[];
    readonly code?: string | null;
  } | null;
}

/** A module with all that it loads at any time. */
interface Whole {
  readonly whole: string;
}

/** A module with what it begins with. */
interface Part {
  readonly part: string;
}
type Start = string | Whole | Part;

const engine = ['pravik/common/index.ts', 'pravik/word/index.ts'];

/**
 * The files, and whose imports stand in each: those that all of its starts need, where a list means any of it. A file runs
 * as a whole, so that it holds nothing that one of its pages does without. What a file needs stands in it or in one before
 * it.
 */
const files: readonly (readonly [name: string, ...starts: (Start | readonly string[])[]])[] = [
  ['base', 'viewer/viewer.ts', 'ombrel/apps/documenteditor/main/start.ts'],
  ['viewing', 'ombrel/apps/documenteditor/embed/start.ts', 'ombrel/apps/documenteditor/main/start.ts'],
  // What one editor begins with and another loads later is little, and would make many small files.
  ['interface', 'ombrel/apps/documenteditor/main/start.ts', { whole: 'ombrel/apps/spreadsheeteditor/main/start.ts' }],
  ['writing', 'ombrel/apps/documenteditor/main/start.ts', { whole: 'ombrel/apps/presentationeditor/main/start.ts' }],
  // What pages begin with and an engine needs, too. None may begin with the engine itself.
  ['packages', 'viewer/viewer.ts', engine],
  ['document-codes', 'ombrel/apps/documenteditor/main/start.ts', engine],
  [
    'page-codes',
    ['ombrel/apps/spreadsheeteditor/main/start.ts', 'ombrel/apps/presentationeditor/main/start.ts'],
    engine,
  ],
  ['engine', engine],
];

const workbook = ['pravik/cell/index.ts', 'pravik/cell/api/index.ts'];
const usersOfCells = [
  'ombrel/apps/spreadsheeteditor/main/start.ts',
  'ombrel/apps/common/main/lib/view/import/OpenDialog.ts',
];

/** The same for what the spreadsheet editor begins with, and others load in part or later. */
const filesOfSheets: typeof files = [
  ['objects', 'pravik/slide/index.ts', workbook],
  ['cells', usersOfCells, workbook],
  // Charts of texts and slides can be brought up to date from workbooks.
  ['workbook-data', 'pravik/cell/charts/linkedChart.ts', workbook],
  ['workbook', workbook],
];

const converterStart = 'viewer/kvt/kvt-worker.ts';
/**
 * The files of the converter's worker: what it begins with, then what it needs for the most usual documents and for PDFs. A
 * worker hears only from one file which others it needs, so that each of many small ones would hold it up.
 */
const filesOfConverter: typeof files = [
  ['converter', converterStart],
  ['text-reader', { part: 'converter/docx/opening.ts' }],
  ['printer', { part: 'converter/print/index.ts' }],
];

/** Browsers read several files at once, each in a thread of its own: a large one comes in as many parts of one size. */
const parts: Readonly<Record<string, number>> = { engine: 3 };

const partName = (name: string, part: number): string => (parts[name] ? `${name}-${part + 1}` : name);

const sharedFiles = new Set(
  files.flatMap(([name]) => Array.from({ length: parts[name] ?? 1 }, (_, part) => partName(name, part))),
);
/** Whether a file is one that more than one editor begins with. */
export const isSharedFile = (name: string): boolean => sharedFiles.has(name);

/** All that a module needs, in the order in which it runs, without itself: a page's own start runs there alone. */
function importsOf(start: string, graph: ModuleGraph, isWhole = false): Set<string> {
  const seen = new Set<string>();
  const found = new Set<string>();
  const add = (id: string): void => {
    const { importedIds = [], dynamicallyImportedIds: later = [] } = graph.getModuleInfo(id) ?? {};
    for (const imported of isWhole ? [...importedIds, ...later] : importedIds) {
      // Styles stay with the page that asks for them.
      if (seen.has(imported) || imported.endsWith('.css')) continue;
      seen.add(imported);
      add(imported);
      found.add(imported);
    }
  };
  add(start);
  return found;
}

function nameModules(root: string, graph: ModuleGraph, all: typeof files): Map<string, string> {
  const names = new Map<string, string>();
  const importsOfAny = (starts: Start | readonly string[]): Set<string> => {
    if (typeof starts === 'object' && 'whole' in starts) return importsOf(`${root}/${starts.whole}`, graph, true);
    if (typeof starts === 'object' && 'part' in starts) {
      const id = `${root}/${starts.part}`;
      return importsOf(id, graph).add(id);
    }
    return new Set([starts].flat().flatMap((start) => [...importsOf(`${root}/${start}`, graph)]));
  };
  for (const [name, ...starts] of all) {
    const [first, ...others] = starts.map(importsOfAny);
    const ids = [...first!].filter((id) => !names.has(id) && others.every((needed) => needed.has(id)));
    const sizes = ids.map((id) => graph.getModuleInfo(id)?.code?.length ?? 0);
    const partSize = sizes.reduce((sum, size) => sum + size, 1) / (parts[name] ?? 1);
    let end = 0;
    ids.forEach((id, index) => {
      end += sizes[index]!;
      const part = Math.floor(end / partSize);
      // In this order, a part needs nothing of those behind it.
      names.set(id, partName(name, part));
    });
  }
  return names;
}

type ChunkNames = (id: string, graph: ModuleGraph) => string | null;

function namesFor(root: string, all: typeof files): ChunkNames {
  let names: Map<string, string> | undefined;
  return (id, graph) => {
    names ??= nameModules(root, graph, all);
    return names.get(id) ?? null;
  };
}

/** Names the file that a module goes into; none for what only one page needs. */
export const chunkNames = (root: string): ChunkNames => namesFor(root, [...files, ...filesOfSheets]);

/** The same for workers, of which only the converter has many files. */
export function workerChunks(root: string): { name: ChunkNames; debugName: string }[] {
  const names = namesFor(root, filesOfConverter);
  return filesOfConverter.map(([file]) => ({
    debugName: file,
    name: (id, graph) => (graph.getModuleInfo(`${root}/${converterStart}`) && names(id, graph) === file ? file : null),
  }));
}
