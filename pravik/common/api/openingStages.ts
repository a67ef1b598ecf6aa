/**
 * What an opening has to pass, in this order: the page runs, the engine is loaded, then the font engine and the font list,
 * the document is read, its fonts are there, its first page is painted, and its last page is laid out. The first page of a
 * long text is painted before all of it is read.
 */
export type OpeningStage = 'frame' | 'engine' | 'fonts' | 'read' | 'faces' | 'firstPage' | 'lastPage';

/** Stages stand as marks with this prefix on the page's own timeline, where whoever embeds the page can read them. */
export const stagePrefix = 'opening:';

/** Notes that a stage is reached. Only the first time counts. */
export function markStage(stage: OpeningStage): void {
  const name = stagePrefix + stage;
  if (performance.getEntriesByName(name).length === 0) performance.mark(name);
}

/** The opening of a document begins: what the page did before does not count. */
export function beginOpening(): void {
  for (const stage of ['engine', 'fonts', 'read', 'faces', 'firstPage', 'lastPage'] satisfies OpeningStage[])
    performance.clearMarks(stagePrefix + stage);
  markStage('engine');
}
