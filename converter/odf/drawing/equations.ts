/*
 * Turns a formula held by a drawing frame into an m:oMath element, and works out how large its
 * letters are. equationOf finds the math element and hands it to items, which chooses by the kind
 * of node and calls itself for the nodes inside, partly by way of row, scripts, table and
 * argument. Lists of elements come back up, because one node can give several elements or none. A
 * large sign leaves its operand empty, and row fills that in from the node that follows.
 */
import { named } from '#pravik/common/base/named.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import type { OdfPackage } from '../base/OdfPackage.ts';

// Formulas are documents of their own, in the mark-up that pages of the web have for them.

/** Of a millimetre. */
const hundredthsPerPoint = 2540 / 72;
/**
 * The prefix goes, so math:mi and mi are both "mi". A missing node gives an empty string, which
 * equals no kind.
 */
const kindOf = (node: OdfElement | undefined): string => node?.name.replace(/^.*:/, '') ?? '';
/** Signs that nobody sees: "times", "function of" and the like. */
const unseen = /[\u2061-\u2064]/g;
const textOf = (node: OdfElement | undefined): string => node?.text.replace(unseen, '').trim() ?? '';
const largeSigns = /^[∏∐∑∫-∳⋀-⋃⨀-⨆⨌]$/u;
/**
 * The question mark lets an empty text pass too: a fence that shows nothing on one side, as after
 * the brace of a case list, still makes a pair.
 */
const brackets = /^[([{⟨⌈⌊|‖)\]}⟩⌉⌋]?$/u;
/** Marks above a letter, by the signs that stand for them. */
const marks: Readonly<Record<string, string>> = named({
  ...{ '^': '\u0302', ˆ: '\u0302', '~': '\u0303', '˜': '\u0303', '¯': '\u0305', '‾': '\u0305', '˙': '\u0307' },
  ...{ '¨': '\u0308', '´': '\u0301', '`': '\u0300', ˇ: '\u030c', '˘': '\u0306', '→': '\u20d7', '⃗': '\u20d7' },
});

const value = (name: string, content: string | number): XmlElement => xml(name, { 'm:val': content });

function run(text: string, isPlain = false): XmlElement[] {
  // Without text there is no run, so an empty node leaves no trace in its row.
  if (!text) return [];
  const font = xml('w:rPr', {}, xml('w:rFonts', { 'w:ascii': 'Cambria Math', 'w:hAnsi': 'Cambria Math' }));
  // Letters of a formula are italic unless a style says otherwise; "p" makes them upright.
  const look = isPlain ? xml('m:rPr', {}, value('m:sty', 'p')) : undefined;
  return [xml('m:r', {}, look, font, xml('m:t', { 'xml:space': 'preserve' }, text))];
}

/**
 * The element is written even if the node is missing, since its parent needs the place to be
 * there, if only empty.
 */
const argument = (name: string, node: OdfElement | undefined): XmlElement => xml(name, {}, node ? items(node) : []);

function delimiter(begin: string, end: string, separator: string, parts: readonly XmlElement[][]): XmlElement {
  const look = xml('m:dPr', {}, value('m:begChr', begin), value('m:sepChr', separator), value('m:endChr', end));
  const arguments_ = parts.map((part) => xml('m:e', {}, part));
  return xml('m:d', {}, look, arguments_);
}

/** A sum, an integral and their like: what they are of comes from the row in which they stand. */
function largeSign(sign: string, place: string, below?: OdfElement, above?: OdfElement): XmlElement {
  // A limit that is missing has to be hidden explicitly, or an empty placeholder would show in its
  // place.
  const look = [
    value('m:chr', sign),
    value('m:limLoc', place),
    below ? undefined : value('m:subHide', 1),
    above ? undefined : value('m:supHide', 1),
  ];
  // The last m:e is left empty on purpose: row recognises a sign that still waits for its operand
  // by that.
  return xml('m:nary', {}, xml('m:naryPr', {}, look), argument('m:sub', below), argument('m:sup', above), xml('m:e'));
}

function row(nodes: readonly OdfElement[]): XmlElement[] {
  const [first, last] = [nodes[0], nodes.at(-1)];
  const [begin, end] = [textOf(first), textOf(last)];
  // An operator counts as a bracket by its form at that end of the row, or by being a fence.
  const isSign = (node: OdfElement | undefined, form: string): boolean =>
    kindOf(node) === 'mo' && (node?.get('form') === form || node?.get('fence') === 'true');
  // More than two nodes are needed, so a pair with nothing between it stays two plain signs. The
  // inside goes through row again, which finds further pairs within.
  if (
    nodes.length > 2 &&
    isSign(first, 'prefix') &&
    isSign(last, 'postfix') &&
    brackets.test(begin) &&
    brackets.test(end)
  )
    return [delimiter(begin, end, '|', [row(nodes.slice(1, -1))])];
  const written: XmlElement[] = [];
  for (const node of nodes) {
    const before = written.at(-1);
    const operand = before?.name === 'm:nary' ? before.child('m:e') : undefined;
    // The first node after a large sign that writes anything goes into its m:e; later ones follow
    // beside it. For a sum with limits, then x, + and 1, only x ends up inside the sum.
    if (operand && operand.children.length === 0) for (const item of items(node)) operand.add(item);
    else for (const item of items(node)) written.push(item);
  }
  return written;
}

function scripts(kind: string, [base, first, second]: readonly OdfElement[]): XmlElement {
  // With msup and mover the second child stands above; with the others it stands below, and a
  // third one above.
  const [below, above] = kind === 'msup' || kind === 'mover' ? [undefined, first] : [first, second];
  const isBeside = kind.startsWith('ms');
  const sign = textOf(base);
  // Has to come before the other cases, or a sum with limits would become an ordinary base with
  // scripts. The kind of node decides whether the limits stand beside the sign or under and over
  // it.
  if (largeSigns.test(sign)) return largeSign(sign, isBeside ? 'subSup' : 'undOvr', below, above);
  if (isBeside) {
    const name = below && above ? 'm:sSubSup' : below ? 'm:sSub' : 'm:sSup';
    return xml(name, {}, argument('m:e', base), below && argument('m:sub', below), above && argument('m:sup', above));
  }
  // Only a known sign above, with nothing below, is an accent; anything else above becomes a
  // limit.
  const mark = above && !below ? marks[textOf(above)] : undefined;
  if (mark) return xml('m:acc', {}, xml('m:accPr', {}, value('m:chr', mark)), argument('m:e', base));
  const low = below && xml('m:limLow', {}, argument('m:e', base), argument('m:lim', below));
  if (!above) return low ?? xml('m:box', {}, argument('m:e', base));
  // With both limits the lower one is wrapped first and becomes the base of the upper: x with a
  // below and b above is limUpp(limLow(x, a), b).
  return xml('m:limUpp', {}, low ? xml('m:e', {}, low) : argument('m:e', base), argument('m:lim', above));
}

function table(node: OdfElement): XmlElement {
  const rows = node.children.map((line) => line.children.map((cell) => argument('m:e', cell)));
  // The 1 keeps the count of columns valid for a table without cells.
  const count = Math.max(1, ...rows.map((cells) => cells.length));
  const column = xml('m:mc', {}, xml('m:mcPr', {}, value('m:count', count), value('m:mcJc', 'center')));
  const lines = rows.map((cells) => {
    // Rows are filled up to the longest one: with rows of 3 and 1 cells, the second gets two empty
    // cells.
    while (cells.length < count) cells.push(xml('m:e'));
    return xml('m:mr', {}, cells);
  });
  return xml('m:m', {}, xml('m:mPr', {}, xml('m:mcs', {}, column)), lines);
}

function items(node: OdfElement): XmlElement[] {
  const kind = kindOf(node);
  const { children } = node;
  const [first, second] = children;
  switch (kind) {
    case 'mi':
    case 'mn':
    case 'mo': {
      const text = textOf(node);
      // Names of functions stand upright.
      const variant = node.get('mathvariant') ?? (kind === 'mi' && text.length > 1 ? 'normal' : undefined);
      // A variant that is written down wins over the length of the name: "sin" is upright and "x"
      // italic only where none is given.
      return run(text, variant === 'normal');
    }
    case 'mtext':
    case 'ms':
      // The text is taken as it stands, not by textOf, because spaces at its ends separate words
      // from signs.
      return run(node.text, true);
    case 'mspace':
      return run(' ');
    case 'mfrac': {
      // A thickness of "0pt" parses to 0 and hides the bar. A missing one gives NaN, which is not
      // 0, so the bar stays.
      const type = Number.parseFloat(node.get('linethickness') ?? '') === 0 ? 'noBar' : undefined;
      const shown = node.get('bevelled') === 'true' ? 'skw' : type;
      const look = shown && xml('m:fPr', {}, value('m:type', shown));
      return [xml('m:f', {}, look || undefined, argument('m:num', first), argument('m:den', second))];
    }
    case 'msqrt':
      // A square root takes all its children as one row, while mroot below has exactly a base and
      // a degree.
      return [xml('m:rad', {}, xml('m:radPr', {}, value('m:degHide', 1)), xml('m:deg'), xml('m:e', {}, row(children)))];
    case 'mroot':
      // The degree is the second child there but has to be written first here.
      return [xml('m:rad', {}, argument('m:deg', second), argument('m:e', first))];
    case 'msub':
    case 'msup':
    case 'msubsup':
    case 'munder':
    case 'mover':
    case 'munderover':
      return [scripts(kind, children)];
    case 'mfenced':
      // Brackets and separator fall back to "(", ")" and ",". Of several separators only the first
      // counts, as m:sepChr holds one for the whole group.
      return [
        delimiter(
          node.get('open') ?? '(',
          node.get('close') ?? ')',
          node.get('separators')?.trim()[0] ?? ',',
          children.map(items),
        ),
      ];
    case 'mtable':
      return [table(node)];
    case 'mphantom':
      // The content is written but not shown, so that it still takes up its room.
      return [xml('m:phant', {}, xml('m:phantPr', {}, value('m:show', 0)), xml('m:e', {}, row(children)))];
    case 'semantics':
      // The first child is the formula itself; what follows only annotates it.
      return first ? items(first) : [];
    case 'annotation':
      return [];
    default:
      // Rows, the math element itself and kinds not named above are treated as a plain row of
      // their children.
      return row(children);
  }
}

/** The size of the letters of a formula, which grows with its frame; nothing where the file does not tell. */
export function equationSize(frame: OdfElement, pack: OdfPackage, height: number): number | undefined {
  const object = frame.child('draw:object');
  const [letters, whole] = ['BaseFontHeight', 'ViewAreaHeight'].map((name) => Number(pack.setting(name, object)));
  // The frame's height is brought from points to hundredths of a millimetre, then compared with
  // the height stored for the formula. Letters of 12 with a stored height of 1270, in a frame of
  // 72 points (2540), give 24. A missing setting becomes NaN, fails the test and gives undefined.
  return letters! > 0 && whole! > 0 ? (letters! * height * hundredthsPerPoint) / whole! : undefined;
}

/** The formula that a frame shows. */
export function equationOf(frame: OdfElement, pack: OdfPackage): XmlElement | undefined {
  const object = frame.child('draw:object');
  if (!object) return undefined;
  // The formula can stand right inside the object; otherwise it is looked up in the package as an
  // embedded document.
  const inside = object.children.find((child) => kindOf(child) === 'math');
  const math = inside ?? pack.embedded(object)?.content;
  const written = kindOf(math) === 'math' ? items(math!) : [];
  // A formula that writes nothing counts as none, so no empty m:oMath arises.
  return written.length > 0 ? xml('m:oMath', {}, written) : undefined;
}
