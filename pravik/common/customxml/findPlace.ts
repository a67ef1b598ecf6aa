import type { XmlNode } from './XmlTree.ts';

/** Where a text stands in data: an element, or an attribute of it. */
export interface DataPlace {
  getText(): string;
  setText(text: string): void;
}

/** The declarations of `xmlns:a='…' xmlns:b="…"`. */
export function prefixesOf(mappings = ''): ReadonlyMap<string, string> {
  const found = mappings.matchAll(/xmlns:([^\s=]+)\s*=\s*(?:"([^"]*)"|'([^']*)')/g);
  // Long namespaces may have been broken into lines.
  return new Map([...found].map(([, prefix, double, single]) => [prefix!, (double ?? single!).replace(/\s+/g, '')]));
}

interface Step {
  readonly kind: 'element' | 'attribute' | 'text';
  readonly namespace: string;
  readonly name: string;
  /** From 1; 0 for all. */
  readonly position: number;
}

const stepForm =
  /\/(?:text\(\)|(@)?(?:([^\s/@:[\]()'"=*|]+):)?([^\s/@:[\]()'"=*|.]+[^\s/@:[\]()'"=*|]*))(?:\[(\d+)\])?/y;

/** The steps of an absolute path with names, positions, an attribute or a text at its end; null for any other path. */
export function parsePath(path: string, namespaceOf: (prefix: string) => string | undefined): Step[] | null {
  const steps: Step[] = [];
  const source = path.trim();
  stepForm.lastIndex = 0;
  while (stepForm.lastIndex < source.length) {
    const found = stepForm.exec(source);
    const last = steps.at(-1);
    if (!found || (last && last.kind !== 'element')) return null;
    const [, at, prefix = '', name, position] = found;
    const namespace = prefix ? namespaceOf(prefix) : '';
    if (namespace === undefined) return null;
    const kind = !name ? 'text' : at ? 'attribute' : 'element';
    steps.push({ kind, namespace, name: name ?? '', position: Number(position ?? 0) });
  }
  return steps.length ? steps : null;
}

const isStep = (node: XmlNode, { name, namespace }: Step): boolean =>
  node.name === name && node.namespace === namespace;

/** All places that a path leads to. */
export function findPlaces(root: XmlNode, steps: readonly Step[]): DataPlace[] {
  const [first, ...others] = steps;
  if (first?.kind !== 'element' || first.position > 1 || !isStep(root, first)) return [];
  let nodes = [root];
  for (const step of others) {
    if (step.kind === 'text') return nodes;
    if (step.kind === 'attribute') {
      const { name, namespace } = step;
      return nodes
        .filter((node) => node.getAttribute(name, namespace) !== null)
        .map((node) => ({
          getText: () => node.getAttribute(name, namespace) ?? '',
          setText: (text) => node.setAttribute(name, namespace, text),
        }));
    }
    nodes = nodes.flatMap((node) => {
      const found = [...node.elements()].filter((child) => isStep(child, step));
      return step.position ? found.slice(step.position - 1, step.position) : found;
    });
  }
  return nodes;
}
