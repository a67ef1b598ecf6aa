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
import { _ParseColor, fontOf, isSaid } from '../../exchange/clipboard/html/cssValues.ts';
import { isBlockName } from '../../exchange/clipboard/html/htmlNodes.ts';
import { pictureAddress } from '../../exchange/clipboard/html/htmlPictures.ts';
import { MsoStylesParser } from '../../exchange/clipboard/html/msoStyles.ts';
import { writeOutWebEquations } from '../../exchange/clipboard/html/webEquations.ts';
import { CMultiTextElem } from '../strings/CMultiTextElem.ts';
import { Align } from '../styles/Align.ts';
import { Border, BorderProp } from '../styles/Border.ts';
import { CellXfs } from '../styles/CellXfs.ts';
import { createRgbColor } from '../styles/colors.ts';
import { g_oDefaultFormat } from '../styles/defaultFormat.ts';
import { Fill } from '../styles/Fill.ts';
import type { Font } from '../styles/Font.ts';
import { usualNum } from '../styles/Num.ts';
import { formatOf, indentOf, saidValue } from './saidValues.ts';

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
  readonly value: number | string | null;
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

const isWritten = ({ textContent }: Node): boolean => /\S/.test(textContent ?? '');
/** In an empty cell, text editors keep the look of what will be written around a blank that doesn't break, or a line break. */
const isKeptOpen = (node: Node): boolean =>
  /[^ \t\r\n\f]/.test(node.textContent ?? '') ||
  (node.nodeType === elementNode && (node as Element).querySelector('br') !== null);

/** From the element to the one that holds its only text, which may have a look of its own. */
function wayToText(element: Element): Element[] {
  const way = [element];
  const isFilled = isWritten(element) ? isWritten : isKeptOpen;
  for (let at: Element | null = element; at; ) {
    const filled: Node[] = Array.from(at.childNodes).filter(
      (node) => (node.nodeType === elementNode || node.nodeType === textNode) && isFilled(node),
    );
    at = filled.length === 1 && filled[0]!.nodeType === elementNode ? (filled[0] as Element) : null;
    if (at) way.push(at);
  }
  return way;
}

/** How letters look, in the words of the browser; empty for what nobody has said. */
type LetterLook = Readonly<
  Record<'fontFamily' | 'fontSize' | 'fontWeight' | 'fontStyle' | 'color' | 'lines' | 'script', string>
>;

/** What one page has shown: most cells of a table look like others. */
class PageLooks {
  private readonly known = new Map<string, CellXfs>();
  private readonly fonts = new Map<string, Font>();
  /** What looks as the browser has it by itself was not said, unless there are style sheets. */
  private readonly usual: CSSStyleDeclaration;
  private readonly hasStyleSheets: boolean;

  constructor(
    private readonly page: Window,
    body: Element,
    private readonly rules: MsoStylesParser,
  ) {
    this.usual = page.getComputedStyle(body.ownerDocument.documentElement);
    const sheets = Array.from(body.ownerDocument.querySelectorAll('style'));
    this.hasStyleSheets = sheets.some(({ textContent }) => textContent?.trim());
  }

  /** The look of the letters at the end of a way through the page. */
  private lettersAt(way: readonly Element[]): LetterLook {
    const { page, usual, hasStyleSheets } = this;
    const element = way.at(-1)!;
    const styles = way.map((one) => page.getComputedStyle(one));
    const style = styles.at(-1)!;
    // These lines run through all that an element holds, but only its own style tells of them.
    const lines = styles.map(({ textDecorationLine }) => textDecorationLine).join(' ');
    const script = styles.findLast(({ verticalAlign }) => /^su(?:b|per)$/.test(verticalAlign))?.verticalAlign ?? '';
    // Raised and lowered letters are smaller by themselves.
    const place = way.findLastIndex((one) => /^su[bp]$/i.test(one.nodeName));
    const around = styles[place]?.fontSize === style.fontSize ? way[place]!.parentElement : null;
    const said = (name: string, value: string): string =>
      hasStyleSheets || value !== usual.getPropertyValue(name) || isSaid(element, name) ? value : '';
    return {
      fontFamily: said('font-family', style.fontFamily),
      fontSize: said('font-size', (around ? page.getComputedStyle(around) : style).fontSize),
      fontWeight: style.fontWeight,
      fontStyle: style.fontStyle,
      color: said('color', style.color),
      lines,
      script,
    };
  }

  /** Nobody may change what it answers. */
  of(element: Element): CellXfs {
    const { page, known } = this;
    const style = page.getComputedStyle(element);
    const way = wayToText(element);
    // There, numbers stand in a sheet anyway.
    const isUsualSide = element.matches('[x\\:num],[sdval]') && /^right$/i.test(element.getAttribute('align') ?? '');
    const { textAlign: side } = page.getComputedStyle(way.at(-1)!);
    const textAlign = isUsualSide && side === 'right' ? '' : side;
    const ground = backgroundOf(element, page);
    const { border, verticalAlign, whiteSpace } = style;
    const format = formatOf(element, this.rules);
    const indent = indentOf(element, this.rules);
    const letters = this.lettersAt(way);
    const looks = [textAlign, ground, border, verticalAlign, whiteSpace, format, indent];
    const key = [...Object.values(letters), ...looks].join('|');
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
    if (indent) align.indent = indent;
    if (align.hor !== null || align.ver !== null || align.wrap || indent) xfs.align = align;
    if (format) xfs.num = usualNum(format);
    known.set(key, xfs);
    return xfs;
  }

  /** The font of a text within an element. Texts that look the same have the same one. */
  fontIn(element: Element, text: Node): Font {
    const way: Element[] = [];
    for (let at = text.parentElement; at && (way.length === 0 || element.contains(at)); at = at.parentElement)
      way.unshift(at);
    const letters = this.lettersAt(way);
    const key = Object.values(letters).join('|');
    const font = this.fonts.get(key) ?? this.fontOf(letters);
    this.fonts.set(key, font);
    return font;
  }

  private fontOf(letters: LetterLook): Font {
    const font = g_oDefaultFormat.Font.clone();
    const family = fontOf(letters.fontFamily);
    if (family) Object.assign(font, { fn: family, scheme: null });
    const size = Math.round(Number.parseFloat(letters.fontSize) * pointsPerPixel * 2) / 2;
    if (size >= 1) font.fs = Math.min(size, mostPoints);
    if (Number(letters.fontWeight) >= 600) font.b = true;
    if (letters.fontStyle === 'italic') font.i = true;
    if (letters.lines.includes('underline')) font.u = EUnderline.underlineSingle;
    if (letters.lines.includes('line-through')) font.s = true;
    if (letters.color) font.c = colorOf(letters.color);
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

/** How many tabs a span of blanks stands for, in what text editors copy. */
const tabsOf = (node: Node): number =>
  Number(/mso-tab-count:\s*(\d{1,3})/.exec((node as Element).getAttribute('style') ?? '')?.[1] ?? 0);

/** What an element shows: a line break is one in the cell, too. */
function textOf(node: Node): string {
  if (node.nodeType === textNode) {
    const text = node.nodeValue ?? '';
    return node.parentElement?.closest('pre') ? text.replace(/\r\n?/g, '\n') : text.replace(/[ \t\r\n\f]+/g, ' ');
  }
  if (node.nodeType !== elementNode || hidden.test(node.nodeName)) return '';
  if (isOfComment(node)) return '';
  if (/^br$/i.test(node.nodeName)) return '\n';
  const tabs = tabsOf(node);
  // The text of an item stands in a cell with its label.
  if (tabs) return node.parentElement?.closest('[data-item-label]') ? ' ' : '\t'.repeat(tabs);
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

  /** The font of all letters, where they have one. */
  get font(): Font | null {
    const [first] = this.runs;
    return first && this.runs.every(({ font }) => font === first.font) ? first.font : null;
  }

  /** The font of the next letter. */
  get next(): Font | null {
    return this.runs[0]?.font ?? null;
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
    .replace(/^[ \n]+|[ \n]+$/g, '');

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
  const letters = element.childElementCount > 0 ? new ShownLetters([element], element, looks) : null;
  const common = looks.of(element);
  const xfs = letters?.font ? Object.assign(common.clone(), { font: letters.font }) : common;
  const text = tidy(textOf(element)).replaceAll('\t', ' ').trim();
  return {
    ...place,
    text: asTyped(text, xfs.num?.getFormat()),
    value: saidValue(element, text),
    xfs,
    pieces: letters?.take(text) ?? null,
    link: /^(?:https?|mailto):/i.test(href) ? href : null,
    pictures: picturesIn(element),
  };
}

/**
 * Reads the body of pasted HTML: tables cell by cell, what stands around them a row for each paragraph, in which tabs lead
 * to the next column. Each step is a row.
 */
export function* readHtmlCells(body: HTMLElement, cells: HtmlCell[]): Steps {
  const page = body.ownerDocument.defaultView;
  if (!page) return;
  writeOutWebEquations(body);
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
    const cell = cellOf(element, looks, { row: next, col: 0, rows: 1, cols: 1 });
    for (const [index, one] of line.split('\n').entries()) {
      for (const [col, part] of one.split('\t').slice(0, mostColumns).entries()) {
        const { next: font } = letters;
        const pieces = letters.take(part);
        // A line as wide as a page is seen only where it begins at its cell and runs over the next ones.
        const xfs = Object.assign(cell.xfs.clone(), { border: null, align: null }, font && { font });
        const isFirst = index === 0 && col === 0;
        cells.push({ ...cell, row: next, col, text: part.trim(), pieces, xfs, pictures: isFirst ? pictures : [] });
      }
      next++;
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
        const { caption } = node as HTMLTableElement;
        if (caption) text.push(caption);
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
