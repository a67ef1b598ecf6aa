// How the modules of the pages are packed into files: a few large ones load faster than many small ones.

interface ModuleGraph {
  getModuleInfo(id: string): { readonly importedIds: readonly string[] } | null;
}

/**
 * The files, each with the modules whose imports stand in it. What one of them needs stands in it or in one before it, so that
 * no page loads more than its own.
 */
const files: readonly (readonly [name: string, ...starts: string[]])[] = [
  ['base', 'viewer/viewer.ts'],
  ['viewing', 'ombrel/apps/documenteditor/embed/start.ts'],
  ['interface', 'ombrel/apps/documenteditor/main/start.ts'],
  ['engine', 'pravik/common/index.ts', 'pravik/word/index.ts'],
];

/** Names the file that a module goes into; none for what only one page needs. */
export function chunkNames(root: string): (id: string, graph: ModuleGraph) => string | null {
  let names: Map<string, string> | undefined;
  const nameModules = (graph: ModuleGraph): Map<string, string> => {
    const found = new Map<string, string>();
    for (const [name, ...starts] of files) {
      // A page's own start runs there alone.
      const waiting = starts.flatMap((start) => graph.getModuleInfo(`${root}/${start}`)?.importedIds ?? []);
      while (waiting.length) {
        const id = waiting.pop()!;
        // Styles stay with the page that asks for them.
        if (found.has(id) || id.endsWith('.css')) continue;
        found.set(id, name);
        waiting.push(...(graph.getModuleInfo(id)?.importedIds ?? []));
      }
    }
    return found;
  };
  return (id, graph) => {
    names ??= nameModules(graph);
    return names.get(id) ?? null;
  };
}
