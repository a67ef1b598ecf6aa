import { c_oKweVAlign, EUnderline, c_oKweBorderStyles as lines } from '../../common/base/codes/cellFormatting.ts';
import {
  align_Center,
  align_Justify,
  align_Left,
  align_Right,
  vertalign_SubScript,
  vertalign_SuperScript,
} from '../../common/base/codes/textFormatting.ts';
import type { Steps } from '../../common/base/steps.ts';
import { _ParseColor } from '../../common/clipboard/html/cssValues.ts';
import { isBlockName } from '../../common/clipboard/html/htmlNodes.ts';
import { pictureAddress } from '../../common/clipboard/html/htmlPictures.ts';
import { MsoStylesParser } from '../../common/clipboard/html/msoStyles.ts';
import { CMultiTextElem } from '../strings/CMultiTextElem.ts';
import { Align } from '../styles/Align.ts';
import { Border, BorderProp } from '../styles/Border.ts';
import { CellXfs } from '../styles/CellXfs.ts';
import { createRgbColor } from '../styles/colors.ts';
import { g_oDefaultFormat } from '../styles/defaultFormat.ts';
import { Fill } from '../styles/Fill.ts';
import type { Font } from '../styles/Font.ts';
import { Num } from '../styles/Num.ts';

// Tables and texts of web pages and other programs, as cells.

/** A picture that stands in a cell of pasted HTML, in pixels; 0 where the page gives it no size. */
export interface HtmlPicture {
  readonly address: string;
  readonly width: number;
  readonly height: number;
}

/** A cell of pasted HTML. */
export interface HtmlCell {
  readonly row: number;
  readonly col: number;
  readonly rows: number;
  readonly cols: number;
  /** What is shown, to be read as if it was typed. */
  readonly text: string;
  /** The value itself, where the page names it. */
  readonly number: number | null;
  readonly xfs: CellXfs;
  /** The text with its fonts, where it has several. */
  readonly pieces: readonly CMultiTextElem[] | null;
  readonly link: string | null;
  readonly pictures: readonly HtmlPicture[];
}

const elementNode = 1;
const textNode = 3;
const pointsPerPixel = 0.75;
const lineStyles: Readonly<Record<string, number | undefined>> = {
  dotted: lines.Dotted,
  dashed: lines.Dashed,
  double: lines.Double,
  solid: lines.Thin,
};
const aligns: Readonly<Record<string, number | undefined>> = {
  left: align_Left,
  right: align_Right,
  center: align_Center,
  '-webkit-center': align_Center,
  justify: align_Justify,
};
const verticals: Readonly<Record<string, number | undefined>> = {
  top: c_oKweVAlign.Top,
  middle: c_oKweVAlign.Center,
  bottom: c_oKweVAlign.Bottom,
};
const [medium, thick] = [2, 3];
const mostColumns = 16_384;
const mostRows = 1_048_576;
const mostPoints = 409;

const colorOf = (value: string): ReturnType<typeof createRgbColor> | null => {
  const color = _ParseColor(value);
  return color && createRgbColor(color.r, color.g, color.b);
};

const sides = [
  ['l', 'left'],
  ['t', 'top'],
  ['r', 'right'],
  ['b', 'bottom'],
] as const;

function borderOf(style: CSSStyleDeclaration): Border | null {
  const border = new Border();
  for (const [side, name] of sides) border[side] = lineOf(style, name);
  return border.l || border.t || border.r || border.b ? border : null;
}

function lineOf(style: CSSStyleDeclaration, side: string): BorderProp | null {
  const kind = lineStyles[style.getPropertyValue(`border-${side}-style`)];
  const width = Number.parseFloat(style.getPropertyValue(`border-${side}-width`));
  if (kind === undefined || !(width > 0)) return null;
  const line = new BorderProp();
  const isPlain = kind === lines.Thin;
  line.setStyle(isPlain && width >= thick ? lines.Thick : isPlain && width >= medium ? lines.Medium : kind);
  line.c = colorOf(style.getPropertyValue(`border-${side}-color`));
  return line;
}

/** The colour behind an element: its own, or that of its row. */
function backgroundOf(element: Element, page: Window): string {
  for (let at: Element | null = element; at && !/^(?:table|body)$/i.test(at.nodeName); at = at.parentElement) {
    const { backgroundColor } = page.getComputedStyle(at);
    if (_ParseColor(backgroundColor)) return backgroundColor;
  }
  return '';
}

/** From the element to the one that holds its only text, which may have a look of its own. */
function wayToText(element: Element): Element[] {
  const way = [element];
  for (let at: Element | null = element; at; ) {
    const filled: Node[] = Array.from(at.childNodes).filter(
      (node) => node.nodeType === elementNode || node.nodeValue?.trim(),
    );
    at = filled.length === 1 ? at.firstElementChild : null;
    if (at) way.push(at);
  }
  return way;
}

/** How letters look, in the words of the browser. */
type LetterLook = Readonly<
  Record<'fontFamily' | 'fontSize' | 'fontWeight' | 'fontStyle' | 'color' | 'lines' | 'script', string>
>;

/** The look of the letters at the end of a way through a page. */
function letterLook(way: readonly Element[], page: Window): LetterLook {
  const styles = way.map((one) => page.getComputedStyle(one));
  const { fontFamily, fontSize, fontWeight, fontStyle, color } = styles.at(-1)!;
  // These lines run through all that an element holds, but only its own style tells of them.
  const lines = styles.map(({ textDecorationLine }) => textDecorationLine).join(' ');
  const script = styles.findLast(({ verticalAlign }) => /^su(?:b|per)$/.test(verticalAlign))?.verticalAlign ?? '';
  // Raised and lowered letters are smaller by themselves.
  const place = way.findLastIndex((one) => /^su[bp]$/i.test(one.nodeName));
  const around = styles[place]?.fontSize === fontSize ? way[place]!.parentElement : null;
  const size = around ? page.getComputedStyle(around).fontSize : fontSize;
  return { fontFamily, fontSize: size, fontWeight, fontStyle, color, lines, script };
}

const numberFormat = /mso-number-format:\s*(?:"((?:[^"\\]|\\.)*)"|'((?:[^'\\]|\\.)*)'|([^;]+))/i;

/** Formats that go by a name. */
const namedFormats: Readonly<Record<string, string | undefined>> = {
  'General Date': 'm/d/yyyy h:mm',
  'Short Date': 'm/d/yyyy',
  'Medium Date': 'd-mmm-yy',
  'Long Date': 'dddd, mmmm d, yyyy',
  'Short Time': 'h:mm',
  'Medium Time': 'h:mm AM/PM',
  'Long Time': 'h:mm:ss AM/PM',
  Fixed: '0.00',
  Standard: '#,##0.00',
  Percent: '0.00%',
  Scientific: '0.00E+00',
};
const escapes = /\\([\da-f]{4})|\\(.)/gi;

/** The format of numbers, which browsers don't know: the element names it, or a rule of the page for its class. */
function formatOf(element: Element, rules: MsoStylesParser): string | null {
  const [, double, single, plain] = numberFormat.exec(element.getAttribute('style') ?? '') ?? [];
  const ofClass = Array.from(element.classList, (name) => rules.find(`.${name}`)?.['mso-number-format']);
  const text = (double ?? single ?? plain ?? ofClass.find(Boolean)?.replace(/^"(.*)"$/, '$1'))?.trim();
  if (!text) return null;
  const format = text.replace(escapes, (_all, code: string | undefined, letter: string) =>
    code ? String.fromCharCode(Number.parseInt(code, 16)) : letter,
  );
  return namedFormats[format] ?? format;
}

/** What one page has shown: most cells of a table look like others. */
class PageLooks {
  private readonly known = new Map<string, CellXfs>();
  private readonly fonts = new Map<string, Font>();
  /** What no style sheet has set is the browser's own, not the text's. */
  private readonly usual: Readonly<Record<'fontFamily' | 'fontSize' | 'color', string>>;

  constructor(
    private readonly page: Window,
    body: Element,
    private readonly rules: MsoStylesParser,
  ) {
    const { fontFamily, fontSize, color } = page.getComputedStyle(body.ownerDocument.documentElement);
    this.usual = { fontFamily, fontSize, color };
  }

  /** Nobody may change what it answers. */
  of(element: Element): CellXfs {
    const { page, known } = this;
    const style = page.getComputedStyle(element);
    const way = wayToText(element);
    const { textAlign } = page.getComputedStyle(way.at(-1)!);
    const ground = backgroundOf(element, page);
    const { border, verticalAlign, whiteSpace } = style;
    const format = formatOf(element, this.rules);
    const letters = letterLook(way, page);
    const key = [...Object.values(letters), textAlign, ground, border, verticalAlign, whiteSpace, format].join('|');
    // Lines that differ from side to side have no common text.
    const found = border ? known.get(key) : undefined;
    if (found) return found;
    const xfs = new CellXfs();
    xfs.font = this.fontOf(letters);
    const background = colorOf(ground);
    if (background) {
      xfs.fill = new Fill();
      xfs.fill.fromColor(background);
    }
    xfs.border = borderOf(style);
    const align = new Align();
    align.hor = aligns[textAlign] ?? null;
    align.ver = verticals[verticalAlign] ?? null;
    if (whiteSpace.startsWith('pre')) align.wrap = true;
    if (align.hor !== null || align.ver !== null || align.wrap) xfs.align = align;
    if (format) xfs.num = new Num({ f: format });
    known.set(key, xfs);
    return xfs;
  }

  /** The font of a text within an element. Texts that look the same have the same one. */
  fontIn(element: Element, text: Node): Font {
    const way: Element[] = [];
    for (let at = text.parentElement; at && (way.length === 0 || element.contains(at)); at = at.parentElement)
      way.unshift(at);
    const letters = letterLook(way, this.page);
    const key = Object.values(letters).join('|');
    const font = this.fonts.get(key) ?? this.fontOf(letters);
    this.fonts.set(key, font);
    return font;
  }

  private fontOf(letters: LetterLook): Font {
    const { usual } = this;
    const font = g_oDefaultFormat.Font.clone();
    const family = letters.fontFamily.split(',')[0]!.replace(/["']/g, '').trim();
    if (letters.fontFamily !== usual.fontFamily && family) Object.assign(font, { fn: family, scheme: null });
    const size = Math.round(Number.parseFloat(letters.fontSize) * pointsPerPixel * 2) / 2;
    if (letters.fontSize !== usual.fontSize && size >= 1) font.fs = Math.min(size, mostPoints);
    if (Number(letters.fontWeight) >= 600) font.b = true;
    if (letters.fontStyle === 'italic') font.i = true;
    if (letters.lines.includes('underline')) font.u = EUnderline.underlineSingle;
    if (letters.lines.includes('line-through')) font.s = true;
    if (letters.color !== usual.color) font.c = colorOf(letters.color);
    if (letters.script) font.va = letters.script === 'sub' ? vertalign_SubScript : vertalign_SuperScript;
    return font;
  }
}

/** Marks and texts of comments stand beside the text. */
const isOfComment = (node: Node): boolean => {
  const element = node as HTMLElement;
  const style = element.getAttribute?.('style') ?? '';
  return element.classList?.contains('msocomanchor') || /mso-element:\s*comment-list/.test(style);
};

const hidden = /^(?:script|style|head|template)$/i;

/** What an element shows: a line break is one in the cell, too. */
function textOf(node: Node): string {
  if (node.nodeType === textNode) {
    const text = node.nodeValue ?? '';
    return node.parentElement?.closest('pre') ? text.replace(/\r\n?/g, '\n') : text.replace(/[ \t\r\n\f]+/g, ' ');
  }
  if (node.nodeType !== elementNode || hidden.test(node.nodeName)) return '';
  if (isOfComment(node)) return '';
  if (/^br$/i.test(node.nodeName)) return '\n';
  let text = '';
  for (const child of node.childNodes) {
    const isBlock = child.nodeType === elementNode && isBlockName(child.nodeName);
    if (isBlock && text && !text.endsWith('\n')) text += '\n';
    text += textOf(child);
    if (isBlock && child.nextSibling && !text.endsWith('\n')) text += '\n';
  }
  return text;
}

/** The texts that `textOf` joins. */
function* textsIn(node: Node): Generator<Node> {
  if (node.nodeType === textNode) yield node;
  else if (node.nodeType === elementNode && !hidden.test(node.nodeName) && !isOfComment(node))
    for (const child of node.childNodes) yield* textsIn(child);
}

/** The fonts of what several nodes show. Blanks come and go; the letters between them are the same in the cells. */
class ShownLetters {
  private readonly runs: { font: Font; left: number }[] = [];

  constructor(nodes: readonly Node[], element: Element, looks: PageLooks) {
    const texts = nodes.flatMap((node) => Array.from(textsIn(node)));
    const filled = texts.flatMap((node) => {
      const count = node.nodeValue!.replace(/\s+/g, '').length;
      return count > 0 ? { node, count } : [];
    });
    if (filled.length > 1)
      for (const { node, count } of filled) this.runs.push({ font: looks.fontIn(element, node), left: count });
  }

  /** The next text that these letters are; null where it has one font alone. */
  take(text: string): CMultiTextElem[] | null {
    const { runs } = this;
    const pieces: CMultiTextElem[] = [];
    for (const letter of text) {
      const font = runs[0]?.font ?? null;
      const last = pieces.at(-1);
      const isBlank = /\s/.test(letter);
      if (last && (isBlank || last.format === font)) last.text += letter;
      else pieces.push(new CMultiTextElem(letter, font));
      if (isBlank || !runs[0]) continue;
      runs[0].left -= letter.length;
      if (runs[0].left <= 0) runs.shift();
    }
    return pieces.length > 1 ? pieces : null;
  }
}

const tidy = (text: string): string =>
  text
    .replace(/[ ]*\n[ ]*/g, '\n')
    .replace(/\u00a0/g, ' ')
    .trim();

function picturesIn(node: Node): HtmlPicture[] {
  if (node.nodeType !== elementNode) return [];
  const element = node as Element;
  const images =
    element instanceof element.ownerDocument.defaultView!.HTMLImageElement
      ? [element]
      : element.querySelectorAll('img');
  return Array.from(images as Iterable<HTMLImageElement>).flatMap((image) => {
    const address = image.getAttribute('src')?.trim() ?? '';
    const sizeOf = (name: 'width' | 'height'): number =>
      Number.parseFloat(image.style[name]) || Number.parseInt(image.getAttribute(name) ?? '', 10) || 0;
    return pictureAddress.test(address) ? [{ address, width: sizeOf('width'), height: sizeOf('height') }] : [];
  });
}

const letters = /"([^"]*)"|\[\$([^\]-]*)/g;
const plainNumber = /^[-+(]*\d[\d.,\s]*%?\)?$/;

/** Letters that the format adds to a number, such as a currency, are not typed with it. */
function asTyped(text: string, format: string | undefined): string {
  let typed = text;
  for (const [, quoted, currency] of format?.matchAll(letters) ?? [])
    if (quoted || currency) typed = typed.replace(quoted || currency!, '');
  typed = typed.trim();
  return plainNumber.test(typed) ? typed : text;
}

function cellOf(element: Element, looks: PageLooks, place: Pick<HtmlCell, 'row' | 'col' | 'rows' | 'cols'>): HtmlCell {
  const links = element.querySelectorAll('a[href]');
  const href = links.length === 1 ? links[0]!.getAttribute('href')! : '';
  const named = element.getAttribute('x:num');
  const number = named === null || named === '' ? Number.NaN : Number(named);
  const xfs = looks.of(element);
  const text = tidy(textOf(element));
  return {
    ...place,
    text: asTyped(text, xfs.num?.getFormat()),
    number: Number.isFinite(number) ? number : null,
    xfs,
    pieces: element.childElementCount > 0 ? new ShownLetters([element], element, looks).take(text) : null,
    link: /^(?:https?|mailto):/i.test(href) ? href : null,
    pictures: picturesIn(element),
  };
}

/**
 * Reads the body of pasted HTML: tables cell by cell, what stands around them a row for each paragraph. Each step is a row.
 */
export function* readHtmlCells(body: HTMLElement, cells: HtmlCell[]): Steps {
  const page = body.ownerDocument.defaultView;
  if (!page) return;
  const looks = new PageLooks(page, body, new MsoStylesParser(body));
  let next = 0;
  let text: Node[] = [];
  const endText = (): void => {
    const parts = text;
    text = [];
    const line = tidy(parts.map(textOf).join(''));
    const pictures = parts.flatMap(picturesIn);
    if (!line && !pictures.length) return;
    const holder = parts.find((node) => textOf(node).trim()) ?? parts.find((node) => picturesIn(node).length)!;
    const element = holder.nodeType === elementNode ? (holder as Element) : holder.parentElement!;
    const letters = new ShownLetters(parts, holder.parentElement ?? body, looks);
    for (const [index, one] of line.split('\n').entries()) {
      const cell = cellOf(element, looks, { row: next++, col: 0, rows: 1, cols: 1 });
      // A line as wide as a page is seen only where it begins at its cell and runs over the next ones.
      const look = Object.assign(cell.xfs.clone(), { border: null, align: null });
      cells.push({ ...cell, text: one, pieces: letters.take(one), xfs: look, pictures: index === 0 ? pictures : [] });
    }
  };
  function* readTable(table: HTMLTableElement): Steps {
    const taken = new Set<number>();
    const start = next;
    for (const [index, row] of Array.from(table.rows).entries()) {
      let col = 0;
      for (const element of Array.from(row.cells)) {
        while (taken.has(index * mostColumns + col)) col++;
        const cols = Math.min(element.colSpan || 1, mostColumns - col);
        const rows = Math.min(element.rowSpan || 1, table.rows.length - index);
        if (cols <= 0 || start + index >= mostRows) break;
        if (cols > 1 || rows > 1)
          for (let down = 0; down < rows; down++)
            for (let right = 0; right < cols; right++) taken.add((index + down) * mostColumns + col + right);
        cells.push(cellOf(element, looks, { row: start + index, col, rows, cols }));
        col += cols;
      }
      yield;
    }
    next = start + table.rows.length;
  }
  function* read(parent: Element): Steps {
    for (const node of parent.childNodes) {
      if (node.nodeType === textNode) text.push(node);
      else if (node.nodeType !== elementNode || isOfComment(node)) continue;
      else if (/^table$/i.test(node.nodeName)) {
        endText();
        yield* readTable(node as HTMLTableElement);
      } else if ((node as Element).querySelector('table, p, div, li, h1, h2, h3, h4, h5, h6')) {
        endText();
        yield* read(node as Element);
        endText();
      } else if (isBlockName(node.nodeName)) {
        endText();
        text.push(node);
        endText();
      } else text.push(node);
    }
  }
  yield* read(body);
  endText();
}
