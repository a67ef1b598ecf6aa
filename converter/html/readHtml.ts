import { decodeXml } from '#pravik/common/xml/entities.ts';
import type { SvgNode } from '../pictures/svg/SvgNode.ts';

/** An element of a page: its name and those of its attributes in small letters. */
export type HtmlNode = SvgNode;

/** The names of the characters from 160 on. */
const latin =
  'nbsp iexcl cent pound curren yen brvbar sect uml copy ordf laquo not shy reg macr deg plusmn sup2 sup3 acute micro para middot cedil sup1 ordm raquo frac14 frac12 frac34 iquest Agrave Aacute Acirc Atilde Auml Aring AElig Ccedil Egrave Eacute Ecirc Euml Igrave Iacute Icirc Iuml ETH Ntilde Ograve Oacute Ocirc Otilde Ouml times Oslash Ugrave Uacute Ucirc Uuml Yacute THORN szlig agrave aacute acirc atilde auml aring aelig ccedil egrave eacute ecirc euml igrave iacute icirc iuml eth ntilde ograve oacute ocirc otilde ouml divide oslash ugrave uacute ucirc uuml yacute thorn yuml';
const characters = new Map([
  ...latin.split(' ').map((name, index) => [name, String.fromCharCode(160 + index)] as const),
  ...Object.entries({ ndash: '–', mdash: '—', lsquo: '‘', rsquo: '’', sbquo: '‚', ldquo: '“', rdquo: '”', bdquo: '„' }),
  ...Object.entries({ hellip: '…', bull: '•', euro: '€', trade: '™', minus: '−', rarr: '→', larr: '←', check: '✓' }),
]);
const decode = (text: string): string =>
  text.includes('&')
    ? decodeXml(text.replace(/&(\w+);/g, (whole, name: string) => characters.get(name) ?? whole))
    : text;

const empty = new Set('area base br col embed hr img input link meta param source track wbr'.split(' '));
const plain = new Set(['script', 'style', 'title', 'textarea']);
/** Where these end if nobody wrote it, so that they don't swallow the page: a script may speak of tags, the others have none. */
const missingEnd = (name: string): RegExp => (name === 'script' ? /<\/head|<body|$/gi : /<\/?[a-z]|$/gi);
const blocks = new Set(
  'address article aside blockquote div dl fieldset footer form h1 h2 h3 h4 h5 h6 header hr main nav ol p pre section table ul'.split(
    ' ',
  ),
);
/** What ends an element whose end nobody wrote, and what it is looked for within. */
const cells = { ends: ['td', 'th'], within: ['table', 'tr'] };
const entries = { ends: ['dt', 'dd'], within: ['dl'] };
const rows = { ends: ['tr'], within: ['table'] };
const groups = { ends: ['thead', 'tbody', 'tfoot'], within: ['table'] };
const openEnds = new Map([
  ['li', { ends: ['li'], within: ['ul', 'ol'] }],
  ...['td', 'th'].map((name) => [name, cells] as const),
  ...['dt', 'dd'].map((name) => [name, entries] as const),
  ['tr', rows],
  ...groups.ends.map((name) => [name, groups] as const),
]);

/** All that may stand in elements whose ends may be missing. In the head, spreadsheet programs have settings as XML. */
const insides = new Map([
  ['head', new Set('base link meta noscript script style template title xml'.split(' '))],
  ['colgroup', new Set(['col', 'template'])],
]);
const aroundCells = new Set('table thead tbody tfoot tr'.split(' '));
/** What may stand around or between cells and shows nothing there. */
const besideCells = new Set(
  'caption colgroup col thead tbody tfoot tr script style template form input br hr'.split(' '),
);

/** How deep elements lie in each other: those who read them go down with them. */
const deepest = 200;
const tag = /<!--.*?(?:-->|$)|<(\/?)([a-z][\w:-]*)((?:[^<>"']|"[^"<]*"|'[^'<]*')*)>|<[!?][^>]*>/gis;
const attribute = /([^\s=/"']+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s"']+)))?/g;

function readAttributes(text: string): Record<string, string> {
  const attributes: Record<string, string> = {};
  for (const [, name, ...values] of text.matchAll(attribute))
    attributes[name!.toLowerCase()] = decode(values.find((value) => value !== undefined) ?? '');
  return attributes;
}

/** Whether an element has neither words nor pictures nor cells. */
const isBlank = ({ children }: HtmlNode): boolean =>
  children.every((child) =>
    typeof child === 'string' ? !child.trim() : !['img', ...cells.ends].includes(child.name) && isBlank(child),
  );

/** Reads a web page as browsers do: ends may be missing, and what nobody knows is passed over. */
export function readHtml(text: string): HtmlNode {
  const root: HtmlNode = { name: '', attributes: {}, children: [], parent: null };
  let node = root;
  let depth = 0;
  let from = 0;
  const up = (to: HtmlNode | null): void => {
    for (; node !== to && node.parent; depth--) node = node.parent;
  };
  /** What has no end from here on: each is sought once. */
  const endless = new Set<string>();
  const endOfPlain = (name: string): number => {
    const seek = (end: RegExp): number | undefined => {
      end.lastIndex = from;
      return end.exec(text)?.index;
    };
    const end = endless.has(name) ? undefined : seek(new RegExp(`</${name}`, 'gi'));
    if (end === undefined) endless.add(name);
    return end ?? seek(missingEnd(name))!;
  };
  /** Closes the nearest of some elements with all in it. */
  const close = (names: readonly string[], within: readonly string[]): void => {
    let at: HtmlNode | null = node;
    while (at && !within.includes(at.name) && !names.includes(at.name)) at = at.parent;
    if (at && names.includes(at.name)) up(at.parent);
  };
  const made: HtmlNode[] = [];
  const enter = (name: string): void => {
    const child: HtmlNode = { name, attributes: {}, children: [], parent: node };
    made.push(child);
    node.children.push(child);
    node = child;
    depth++;
  };
  /** Makes what nobody wrote around an element or a text: the end of the head, the row of a cell, and the cell of a word. */
  const makeRoom = (name: string): void => {
    if (insides.get(node.name)?.has(name) === false) up(node.parent);
    if (!aroundCells.has(node.name) || besideCells.has(name)) return;
    if (node.name !== 'tr') enter('tr');
    if (!cells.ends.includes(name)) enter('td');
  };
  const addText = (to: number): void => {
    const words = decode(text.slice(from, to));
    // A lost sign between two cells is none of its own: the next ones would stand in other columns.
    if (/[\p{L}\p{N}]/u.test(words)) makeRoom('');
    if (words) node.children.push(words);
  };
  tag.lastIndex = 0;
  for (let found = tag.exec(text); found; found = tag.exec(text)) {
    addText(found.index);
    from = tag.lastIndex;
    const name = found[2]?.toLowerCase();
    if (!name) continue;
    if (found[1]) {
      // What began around a table or a cell doesn't end in it: pages are full of ends that belong to nothing.
      const isPart = aroundCells.has(name) || cells.ends.includes(name);
      close([name], name === 'table' ? [] : isPart ? ['table'] : ['table', 'td', 'th']);
      continue;
    }
    if (blocks.has(name)) close(['p'], ['td', 'th', 'li', 'div']);
    const open = openEnds.get(name);
    if (open) close(open.ends, open.within);
    makeRoom(name);
    const child: HtmlNode = { name, attributes: readAttributes(found[3]!), children: [], parent: node };
    node.children.push(child);
    if (plain.has(name)) {
      const end = endOfPlain(name);
      child.children.push(text.slice(from, end));
      from = end;
      tag.lastIndex = from;
    } else if (name === 'form' && aroundCells.has(node.name)) {
      // It goes around cells that are those of the row.
    } else if (!empty.has(name) && !found[3]!.endsWith('/') && depth < deepest) {
      node = child;
      depth++;
    }
  }
  addText(text.length);
  for (const one of made.reverse()) if (isBlank(one)) one.parent!.children.splice(one.parent!.children.indexOf(one), 1);
  return root;
}
