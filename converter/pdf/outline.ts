import { type PdfFile, pdfText, type Reference } from './PdfFile.ts';

export interface OutlineEntry {
  level: number;
  title: string;
  page: Reference;
  /** The place on the page, in its units. */
  x: number;
  y: number;
}

interface Node {
  entry: OutlineEntry | null;
  level: number;
  reference: Reference;
  children: Node[];
}

/** All entries below a node: readers show them opened. */
const countOf = (node: Node): number => node.children.reduce((sum, child) => sum + 1 + countOf(child), 0);

/** Writes the outline: each entry below the last one of a lower level. Nothing for an empty list. */
export function buildOutline(file: PdfFile, entries: readonly OutlineEntry[]): Reference | undefined {
  if (entries.length === 0) return undefined;
  const root: Node = { entry: null, level: -Infinity, reference: file.reserve(), children: [] };
  const path = [root];
  for (const entry of entries) {
    while (path.length > 1 && path.at(-1)!.level >= entry.level) path.pop();
    const node: Node = { entry, level: entry.level, reference: file.reserve(), children: [] };
    path.at(-1)!.children.push(node);
    path.push(node);
  }
  const write = (node: Node, links: string): void => {
    const { entry, children } = node;
    const ends = children.length > 0 ? `/First ${children[0]!.reference}/Last ${children.at(-1)!.reference}` : '';
    const count = children.length > 0 ? `/Count ${countOf(node)}` : '';
    // Readers show it in one line, wherever the heading goes to another one.
    const text = entry
      ? `/Title${pdfText(entry.title.replace(/\s+/g, ' '))}/Dest[${entry.page}/XYZ ${entry.x.toFixed(2)} ${entry.y.toFixed(2)} null]`
      : '/Type/Outlines';
    file.object(`<<${text}${links}${ends}${count}>>`, node.reference);
    children.forEach((child, index) => {
      const before = children[index - 1];
      const after = children[index + 1];
      write(
        child,
        `/Parent ${node.reference}${before ? `/Prev ${before.reference}` : ''}${after ? `/Next ${after.reference}` : ''}`,
      );
    });
  };
  write(root, '');
  return root.reference;
}
