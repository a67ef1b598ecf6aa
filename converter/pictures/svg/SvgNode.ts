import { EasySAXParser } from '#pravik/common/xml/EasySAXParser.ts';
import { localName } from '#pravik/common/xml/localName.ts';

/** An element of an SVG picture. Names have no prefix. */
export interface SvgNode {
  name: string;
  attributes: Readonly<Record<string, string>>;
  children: (SvgNode | string)[];
  parent: SvgNode | null;
}

/** How deep elements can lie in each other: drawing goes down with them. */
const deepest = 500;

/** Reads the elements of an SVG file; nothing where it has no picture. */
export function readSvg(text: string): SvgNode | undefined {
  const root: SvgNode = { name: '', attributes: {}, children: [], parent: null };
  let node = root;
  let depth = 0;
  const parser = new EasySAXParser();
  parser.setup({ autoEntity: true });
  parser.on('startNode', (name, attributes) => {
    const given = attributes();
    const child: SvgNode = {
      name: localName(name),
      attributes: given === true ? {} : given,
      children: [],
      parent: node,
    };
    if (++depth <= deepest) {
      node.children.push(child);
      node = child;
    }
  });
  parser.on('endNode', () => {
    if (depth-- <= deepest) node = node.parent ?? root;
  });
  const add = (part: string): void => {
    node.children.push(part);
  };
  parser.on('textNode', (part) => add(parser.entityDecode(part)));
  parser.on('cdata', add);
  parser.parse(text);
  return root.children.find((child): child is SvgNode => typeof child !== 'string' && child.name === 'svg');
}

/** All elements below a node, itself first. */
export function* allNodes(node: SvgNode): Generator<SvgNode> {
  yield node;
  for (const child of node.children) if (typeof child !== 'string') yield* allNodes(child);
}

/** The text of an element with that of all below it. */
export const textOf = (node: SvgNode): string =>
  node.children.map((child) => (typeof child === 'string' ? child : textOf(child))).join('');
