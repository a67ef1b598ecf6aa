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
  /** However deep it lies. */
  readonly isDeep: boolean;
}

const stepForm =
  /\/(\/)?(?:text\(\)|(@)?(?:([^\s/@:[\]()'"=*|]+):)?([^\s/@:[\]()'"=*|.]+[^\s/@:[\]()'"=*|]*))(?:\[(\d+)\])?/y;

/** The steps of an absolute path with names, positions, an attribute or a text at its end; null for any other path. */
export function parsePath(path: string, namespaceOf: (prefix: string) => string | undefined): Step[] | null {
  const steps: Step[] = [];
  const source = path.trim();
  stepForm.lastIndex = 0;
  while (stepForm.lastIndex < source.length) {
    const found = stepForm.exec(source);
    const last = steps.at(-1);
    if (!found || (last && last.kind !== 'element')) return null;
    const [, deep, at, prefix = '', name, position] = found;
    const namespace = prefix ? namespaceOf(prefix) : '';
    const kind = !name ? 'text' : at ? 'attribute' : 'element';
    if (namespace === undefined || (deep && kind !== 'element')) return null;
    steps.push({ kind, namespace, name: name ?? '', position: Number(position ?? 0), isDeep: deep !== undefined });
  }
  return steps.length ? steps : null;
}

const isStep = (node: XmlNode, { name, namespace }: Step): boolean =>
  node.name === name && node.namespace === namespace;

type Holder = Pick<XmlNode, 'elements'>;

/** What a step leads to from an element, in the order of the data. */
function* stepFrom(holder: Holder, step: Step): Iterable<XmlNode> {
  let position = 0;
  for (const child of holder.elements()) {
    if (isStep(child, step) && (step.position === 0 || ++position === step.position)) yield child;
    if (step.isDeep) yield* stepFrom(child, step);
  }
}

/** All places that a path leads to. */
export function findPlaces(root: XmlNode, steps: readonly Step[]): DataPlace[] {
  let nodes: XmlNode[] = [];
  let holders: Holder[] = [{ elements: () => [root] }];
  for (const step of steps) {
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
    nodes = holders.flatMap((holder) => [...stepFrom(holder, step)]);
    holders = nodes;
  }
  return nodes;
}
