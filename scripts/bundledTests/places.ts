// What goes wrong in a bundled test is told with its places in the sources.
import { readFileSync } from 'node:fs';
import { SourceMap } from 'node:module';
import { fileURLToPath } from 'node:url';

/**
 * Keyed by the bundle's file URL, so that each map is read and parsed once.
 */
const maps = new Map<string, SourceMap>();

function sourceOf(bundle: string, line: number, column: number): string {
  let map = maps.get(bundle);
  if (!map) maps.set(bundle, (map = new SourceMap(JSON.parse(readFileSync(fileURLToPath(`${bundle}.map`), 'utf8')))));
  // Traces count from 1 and findEntry from 0: 10:5 is looked up as 9:4, and the result goes up by
  // one again.
  const entry = map.findEntry(line - 1, column - 1);
  if (!('originalSource' in entry)) return `${bundle}:${line}:${column}`;
  const source = fileURLToPath(new URL(entry.originalSource, bundle));
  return `${source}:${entry.originalLine + 1}:${entry.originalColumn + 1}`;
}

const write = Error.prepareStackTrace!;
// The earlier formatter still writes the trace. A query after the bundle's name is dropped, since
// the map's path is made from the name.
Error.prepareStackTrace = (error, calls) =>
  String(write(error, calls)).replace(
    /(file:[^:?]+\/\.cache\/tests-[^:?]+)(?:\?\w+)?:(\d+):(\d+)/g,
    (_, bundle, line, column) => sourceOf(bundle, Number(line), Number(column)),
  );
