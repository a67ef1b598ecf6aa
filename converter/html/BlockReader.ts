/*
 * Turns a parsed web page into the paragraphs, tables and list definitions of a WordprocessingML
 * document. The constructor does the reading in one walk: each element's style is derived from its
 * parent's, and texts, breaks and pictures gather as runs. When a block begins or ends,
 * endParagraph moves the runs into the block list of the current place, so it has to run before a
 * table or line is added there. Table cells go through the same walk with a block list of their
 * own. The waiting runs, the open link and the flags for spaces and list marks are shared state,
 * so the order of reading matters.
 */
import { marksAround, quotesOf } from '#pravik/common/language/quotes.ts';
import type { TargetLinks } from '../binary/state.ts';
import { fieldRuns } from '../docx/newFields.ts';
import { inlinePicture } from '../docx/newPicture.ts';
import { markDirections } from '../docx/textDirections.ts';
import { readDataUrl } from '../pictures/dataUrl.ts';
import { naturalSize } from '../pictures/naturalSize.ts';
import { readColor, readLength, type Style, Styles } from '../pictures/svg/svgStyle.ts';
import { cleanText } from '../text/TextParts.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { blockNames, looks, unseen } from './looks.ts';
import type { HtmlNode } from './readHtml.ts';

/** Elements with room below them, of one line. */
const spaced = new Set('p h1 h2 h3 h4 h5 h6 pre blockquote'.split(' '));
/**
 * Generic CSS families are not names of fonts, so each gets a real one. Names that are not listed
 * are used as written.
 */
const families: Readonly<Record<string, string | undefined>> = {
  ...{ serif: 'Times New Roman', 'sans-serif': 'Arial', monospace: 'Courier New' },
};
/**
 * The keys are CSS values and the values are those of w:jc. The side where a paragraph starts
 * anyway is left out, so nothing is written for it.
 */
const aligns: Readonly<Record<string, string | undefined>> = { center: 'center', right: 'right', justify: 'both' };
/** Text that runs from right to left has its start on the right. */
const alignsFromRight: typeof aligns = { center: 'center', left: 'right', justify: 'both' };
/**
 * In pixels, for sizes 1 to 7 of the font element: size 3 is the usual 16.
 */
const sizesOfFont = [10, 13, 16, 18, 24, 32, 48];
const usualSize = 16;
/**
 * An inch has 96 CSS pixels and 1440 twips, so a pixel is 15.
 */
const twipsPerPixel = 15;
const twipsPerPoint = 20;
/** Between the margins of a usual page. */
const widest = 9000;
const indent = 720;

const value = (name: string, of: string | number): XmlElement => xml(name, { 'w:val': of });
/**
 * Six digits are needed even for small numbers: 255 becomes 0000FF. A colour that can't be read
 * gives undefined, and then no colour is written.
 */
const hexOf = (color: string | undefined): string | undefined =>
  color === undefined ? undefined : readColor(color)?.color.toString(16).padStart(6, '0').toUpperCase();

/** Where blocks are put: the list that they belong to, and the text that still waits for its end. */
interface Place {
  readonly blocks: XmlElement[];
  readonly list?: { readonly id: number; readonly level: number };
  /**
   * Steps of indentation from quotes and definitions. Levels of lists are counted apart from it.
   */
  readonly depth: number;
}

/** Turns the elements of a web page into paragraphs and tables. */
export class BlockReader {
  readonly blocks: XmlElement[] = [];
  /** Whether each list has numbers. */
  readonly lists: boolean[] = [];
  private readonly styles: Styles;
  /**
   * Runs of the paragraph that is still open. endParagraph takes this array over and puts a new
   * one in its place.
   */
  private runs: XmlElement[] = [];
  /** The link around what is read, and the first of the runs that belong to it. */
  private link: { readonly address: string; from: number } | null = null;
  /**
   * True at the start of a paragraph, after a break and after a text that ends in a space. The
   * next text then loses its leading space.
   */
  private endsInSpace = true;
  /** An entry of a list has its mark once. */
  private isMarked = false;
  private drawings = 0;

  constructor(
    page: HtmlNode,
    private readonly files: ReadonlyMap<string, Uint8Array>,
    private readonly pictures: Map<string, Uint8Array>,
    private readonly links: TargetLinks,
    private readonly log: (line: string) => void,
  ) {
    this.styles = new Styles(page);
    const place = { blocks: this.blocks, depth: 0 };
    // The base size is given in pixels, so relative sizes have something to refer to. Text after
    // the last block would be lost without the call of endParagraph that follows.
    this.readChildren(page, { 'font-size': `${usualSize}px` }, place);
    this.endParagraph({}, place);
  }

  numbering(): XmlElement {
    // Only two definitions are shared by all lists: 0 for bullets and 1 for numbers. Each has nine
    // levels. Bullets repeat after three levels, and the numbered level 0 shows "%1.".
    const abstract = [false, true].map((hasNumbers, id) => {
      const levels = Array.from({ length: 9 }, (_, level) =>
        xml(
          'w:lvl',
          { 'w:ilvl': level },
          value('w:start', 1),
          value('w:numFmt', hasNumbers ? 'decimal' : 'bullet'),
          value('w:lvlText', hasNumbers ? `%${level + 1}.` : '•◦▪'[level % 3]!),
          value('w:lvlJc', 'left'),
          xml('w:pPr', {}, xml('w:ind', { 'w:left': indent * (level + 1), 'w:hanging': indent / 2 })),
        ),
      );
      return xml('w:abstractNum', { 'w:abstractNumId': id }, value('w:multiLevelType', 'hybridMultilevel'), levels);
    });
    const lists = this.lists.map((hasNumbers, index) => {
      // Numbered lists share one definition, so a second list would go on counting from the first.
      // Starting each level at 1 again gives every list its own count.
      const starts = Array.from({ length: 9 }, (_, level) =>
        xml('w:lvlOverride', { 'w:ilvl': level }, value('w:startOverride', 1)),
      );
      return xml(
        'w:num',
        { 'w:numId': index + 1 },
        value('w:abstractNumId', hasNumbers ? 1 : 0),
        hasNumbers ? starts : [],
      );
    });
    // The schema wants all abstract definitions before the lists that use them.
    return xml('w:numbering', {}, abstract, lists);
  }

  private styleOf(node: HtmlNode, outer: Style): Style {
    // The element's usual look is laid over the outer style first, and the page's own rules are
    // then asked with that as their base.
    const style = { ...this.styles.of(node, { ...outer, ...looks[node.name] }) };
    const before = readLength(outer['font-size']) ?? usualSize;
    const ofFont = node.name === 'font' && sizesOfFont[Number(node.attributes['size']) - 1];
    // The size is stored in pixels, so children inherit a fixed value instead of applying a
    // relative one again. A font element with size 5 takes sizesOfFont[4], 24px. Without a usable
    // size there, the style's size counts, and last the outer one.
    style['font-size'] = `${ofFont || readLength(style['font-size'], before, before) || before}px`;
    if (node.attributes['face']) style['font-family'] = node.attributes['face'];
    if (node.attributes['align']) style['text-align'] = node.attributes['align'];
    style['text-run'] = style['direction'] ?? node.attributes['dir']?.toLowerCase() ?? outer['text-run'] ?? 'ltr';
    style['text-language'] = node.attributes['lang'] ?? outer['text-language'] ?? '';
    const back = style['background-color'] ?? style['background'];
    // Only inline elements shade their text. Cells get their colour as a whole in readTable.
    if (back && !blockNames.has(node.name) && !/^t[dhr]$/.test(node.name)) style['text-back'] = back;
    if (style['white-space']?.startsWith('pre')) style['text-space'] = 'pre';
    return style;
  }

  private readChildren(node: HtmlNode, style: Style, place: Place): void {
    for (const child of node.children) {
      if (typeof child === 'string') this.addText(child, style);
      else if (!unseen.has(child.name)) this.readNode(child, this.styleOf(child, style), style, place);
    }
  }

  private readNode(node: HtmlNode, style: Style, outer: Style, place: Place): void {
    const { name } = node;
    if (style['display'] === 'none') return;
    if (name === 'br') this.addBreak();
    else if (name === 'img') this.addPicture(node, style);
    else if (name === 'a' && !this.link && node.attributes['href'] && !node.attributes['href'].startsWith('#')) {
      // The address is put between quotes in the field's instruction, so a quote in it would end
      // it early. Links within links and those to a place on the page don't come here: their
      // content is read as ordinary text.
      this.link = { address: node.attributes['href'].replaceAll('"', '%22'), from: this.runs.length };
      this.readChildren(node, style, place);
      this.endLink();
      this.link = null;
    } else if (blockNames.has(name) || name === 'hr') {
      // Ends the text before the block. It gets no name, so it has neither a heading's level nor
      // room below.
      this.endParagraph(outer, place);
      if (name === 'table') this.readTable(node, style, place);
      else if (name === 'hr') {
        const line = xml('w:bottom', { 'w:val': 'single', 'w:sz': 6, 'w:space': 1, 'w:color': 'auto' });
        place.blocks.push(xml('w:p', {}, xml('w:pPr', {}, xml('w:pBdr', {}, line))));
      } else {
        const inner = this.placeOf(node, place);
        // The next paragraph gets the entry's mark. Further paragraphs of the same entry are only
        // indented.
        if (name === 'li') this.isMarked = false;
        this.readChildren(node, style, inner);
        // Only what is left at the end gets the block's name: in a p that holds "a", a div and
        // "c", the room below comes after "c".
        this.endParagraph(style, inner, name);
      }
    } else if (name === 'q') this.readQuote(node, style, outer, place);
    else this.readChildren(node, style, place);
  }

  private readQuote(node: HtmlNode, style: Style, outer: Style, place: Place): void {
    const [first] = node.children;
    const text = typeof first === 'string' ? first : '';
    // The beginning of the text is passed along because a page may have written the marks itself.
    // The language chooses their form, and a quote within a quote is told apart by the outer
    // style.
    const [before, behind] = marksAround(text, outer['text-quote'] === 'q', quotesOf(style['text-language'] ?? ''));
    this.addText(before, style);
    this.readChildren(node, { ...style, 'text-quote': 'q' }, place);
    this.addText(behind, style);
  }

  private placeOf({ name }: HtmlNode, place: Place): Place {
    if (name === 'blockquote' || name === 'dd') return { ...place, depth: place.depth + 1 };
    if (name !== 'ul' && name !== 'ol') return place;
    const level = place.list ? Math.min(place.list.level + 1, 8) : 0;
    // Each list element makes a new list, nested ones included. push returns the new length, which
    // is the index plus one, the very number that numbering() writes. Levels stop at 8, as only
    // nine are defined.
    return { ...place, list: { id: this.lists.push(name === 'ol'), level } };
  }

  private addText(text: string, style: Style): void {
    let letters = cleanText(text);
    if (style['text-space'] === 'pre') {
      // Line ends become breaks, with \r\n counted once. An empty line adds just its break.
      for (const [index, line] of letters.split(/\r\n?|\n/).entries()) {
        if (index > 0) this.addBreak();
        if (line) this.addRun(line, style);
      }
      return;
    }
    // The no-break space is not among these signs, so it stays. A text "a " followed by " b" gives
    // "a b", because the second one loses its leading space below.
    letters = letters.replace(/[ \t\r\n\f]+/g, ' ');
    if (this.endsInSpace) letters = letters.replace(/^ /, '');
    if (letters) this.addRun(letters, style);
  }

  private addRun(text: string, style: Style): void {
    this.endsInSpace = text.endsWith(' ');
    // As a letter, a place where a word may break would always be seen.
    const parts = text
      .split('\u00ad')
      .flatMap((part, index) => [
        ...(index > 0 ? [xml('w:softHyphen')] : []),
        ...(part ? [xml('w:t', { 'xml:space': 'preserve' }, part)] : []),
      ]);
    this.runs.push(xml('w:r', {}, this.formatting(style), parts));
  }

  private addBreak(): void {
    this.endsInSpace = true;
    this.runs.push(xml('w:r', {}, xml('w:br')));
  }

  /**
   * The order of the entries is the one that the schema sets for w:rPr, so a new one must go to
   * its proper place. Of several font families only the first is used.
   */
  private formatting(style: Style): XmlElement {
    const [family = ''] = (style['font-family'] ?? '').split(',');
    const plain = family.trim().replace(/^["']|["']$/g, '');
    const font = families[plain] ?? plain;
    const weight = style['font-weight'] ?? '';
    const lines = style['text-decoration'] ?? '';
    const [color, back] = [hexOf(style['color']), hexOf(style['text-back'])];
    // Word counts in half points, and a pixel is 0.75 points: 16px gives 24, which is 12 points.
    const size = Math.round((readLength(style['font-size']) ?? usualSize) * 1.5);
    return xml('w:rPr', {}, [
      font ? xml('w:rFonts', { 'w:ascii': font, 'w:hAnsi': font, 'w:cs': font, 'w:eastAsia': font }) : undefined,
      weight.startsWith('bold') || Number(weight) >= 600 ? xml('w:b') : undefined,
      /italic|oblique/.test(style['font-style'] ?? '') ? xml('w:i') : undefined,
      lines.includes('line-through') ? xml('w:strike') : undefined,
      color ? value('w:color', color) : undefined,
      value('w:sz', size),
      value('w:szCs', size),
      lines.includes('underline') ? value('w:u', 'single') : undefined,
      back ? xml('w:shd', { 'w:val': 'clear', 'w:color': 'auto', 'w:fill': back }) : undefined,
      style['text-place'] ? value('w:vertAlign', style['text-place']) : undefined,
    ]);
  }

  private addPicture({ attributes }: HtmlNode, style: Style): void {
    const address = attributes['src'] ?? '';
    const bytes = readDataUrl(address) ?? this.files.get(address);
    // A picture on the web without its bytes is linked by its address. Without bytes, any other
    // address is logged and skipped.
    if (!bytes && !/^https?:/i.test(address)) {
      this.log('a picture is lost');
      return;
    }
    const natural = bytes && naturalSize(bytes);
    // Without a natural size the picture is taken as a square, 75 points wide unless the page
    // gives a size.
    const ratio = natural ? natural.height / natural.width : 1;
    const wide = readLength(style['width'], widest / twipsPerPixel);
    const high = readLength(style['height']);
    const given = wide ?? (high && high / ratio);
    // A height alone gives the width through the ratio. With 800 by 400 pixels given, 12000 twips
    // are cut to 9000, and the height follows as 400 / 800 * 9000 = 4500.
    const width = Math.min(given ? given * twipsPerPixel : (natural?.width ?? 75) * twipsPerPoint, widest);
    const height = wide && high ? (high / wide) * width : width * ratio;
    const number = ++this.drawings;
    const name = bytes ? `picture${number}.${/^data:image\/(\w+)/.exec(address)?.[1] ?? 'png'}` : address;
    if (bytes) this.pictures.set(name, bytes);
    this.runs.push(
      xml('w:r', {}, inlinePicture(this.links.picture(name), number, width, height, undefined, attributes['alt'])),
    );
    // A space right after a picture has to stay.
    this.endsInSpace = false;
  }

  /** Joins what the link has in this paragraph: it may go on in the next one. */
  private endLink(): void {
    const { link, runs } = this;
    if (!link) return;
    const linked = runs.splice(link.from);
    if (linked.length > 0) runs.push(...fieldRuns(`HYPERLINK "${link.address}"`, linked));
    // endParagraph starts a new array of runs next, so what follows of the link begins at 0. In 'a
    // <a><div>b</div>c</a>' the first call finds no linked runs, and b and c each get a field of
    // their own.
    link.from = 0;
  }

  private endParagraph(style: Style, { blocks, list, depth }: Place, name = ''): void {
    // Must come before the runs are taken, since it replaces the linked ones within the same
    // array.
    this.endLink();
    const { runs } = this;
    this.runs = [];
    this.endsInSpace = true;
    // Blocks without content leave no paragraph. As isMarked stays untouched here, an entry's mark
    // waits for its first content.
    if (runs.length === 0) return;
    const heading = /^h([1-6])$/.exec(name)?.[1];
    const isRtl = style['text-run'] === 'rtl';
    const align = (isRtl ? alignsFromRight : aligns)[style['text-align'] ?? ''];
    const isMarked = list && !this.isMarked;
    this.isMarked = true;
    // A marked paragraph gets its list indentation from the numbering. A later one in the same
    // entry has to add it itself: at level 0 that is 720 * (0 + 1), in line with the text above.
    const left = indent * (depth + (list && !isMarked ? list.level + 1 : 0));
    // These follow the order of the schema for w:pPr. Outline levels count from 0, so h1 gets 0.
    const settings = xml('w:pPr', {}, [
      heading ? xml('w:keepNext') : undefined,
      isMarked ? xml('w:numPr', {}, value('w:ilvl', list.level), value('w:numId', list.id)) : undefined,
      isRtl ? xml('w:bidi') : undefined,
      xml('w:spacing', { 'w:before': 0, 'w:after': spaced.has(name) ? 240 : 0 }),
      left > 0 ? xml('w:ind', { 'w:left': left }) : undefined,
      align ? value('w:jc', align) : undefined,
      heading ? value('w:outlineLvl', Number(heading) - 1) : undefined,
    ]);
    blocks.push(markDirections(xml('w:p', {}, settings, runs), isRtl));
  }

  private readTable(node: HtmlNode, style: Style, place: Place): void {
    const rows: XmlElement[] = [];
    const hasLines = (one: HtmlNode, look: Style): boolean =>
      Number(one.attributes['border']) > 0 ||
      /\b(solid|double|dashed|dotted)\b/.test(look['border'] ?? look['border-style'] ?? '');
    // One cell with a border is enough to give the whole table its lines.
    let isLined = hasLines(node, style);
    /** How many rows the cell above still reaches down, by columns, and how many columns it has. */
    const above: { rows: number; span: number }[] = [];
    const readRow = (row: HtmlNode, outer: Style): void => {
      const cells: XmlElement[] = [];
      let column = 0;
      // Word wants a cell in every row that a merged one reaches. After a first cell with rowspan
      // 2, the next row starts with a continuing cell in column 0, and its own first cell goes to
      // column 1. This runs before each cell and once more at the row's end.
      const goOn = (): void => {
        for (let open = above[column]; open && open.rows > 0; open = above[column]) {
          open.rows--;
          cells.push(xml('w:tc', {}, xml('w:tcPr', {}, value('w:gridSpan', open.span), xml('w:vMerge')), xml('w:p')));
          column += open.span;
        }
      };
      for (const cell of row.children) {
        if (typeof cell === 'string' || !/^t[dh]$/.test(cell.name)) continue;
        goOn();
        const look = this.styleOf(cell, outer);
        isLined ||= hasLines(cell, look);
        // A missing, unreadable or zero span counts as 1. Word's tables have at most 63 columns.
        const spanOf = (name: string): number =>
          Math.min(Math.max(Number.parseInt(cell.attributes[name] ?? '1', 10) || 1, 1), 63);
        const [span, down] = [spanOf('colspan'), spanOf('rowspan')];
        above[column] = { rows: down - 1, span };
        const blocks: XmlElement[] = [];
        // Content of a cell starts without the list and the indentation around the table.
        const inner = { blocks, depth: 0 };
        this.readChildren(cell, look, inner);
        this.endParagraph(look, inner);
        // Word requires a paragraph at the end of each cell, also when it is empty or ends in a
        // table.
        if (blocks.at(-1)?.name !== 'w:p') blocks.push(xml('w:p'));
        const back = hexOf(
          look['background-color'] ?? look['background'] ?? look['bgcolor'] ?? outer['background-color'],
        );
        // Widths of type pct are in fiftieths of a percent: 50% becomes 2500.
        const width = /^([\d.]+)%$/.exec(look['width'] ?? '')?.[1];
        const settings = xml('w:tcPr', {}, [
          width ? xml('w:tcW', { 'w:w': Math.round(Number(width) * 50), 'w:type': 'pct' }) : undefined,
          value('w:gridSpan', span),
          down > 1 ? value('w:vMerge', 'restart') : undefined,
          back ? xml('w:shd', { 'w:val': 'clear', 'w:color': 'auto', 'w:fill': back }) : undefined,
        ]);
        cells.push(xml('w:tc', {}, settings, blocks));
        column += span;
      }
      goOn();
      if (cells.length > 0) rows.push(xml('w:tr', {}, cells));
    };
    const read = (part: HtmlNode, outer: Style): void => {
      for (const child of part.children) {
        if (typeof child === 'string') continue;
        const look = this.styleOf(child, outer);
        if (child.name === 'tr') readRow(child, look);
        else if (/^t(head|body|foot)$/.test(child.name)) read(child, look);
        else if (child.name === 'caption') {
          // The table itself is added only after all parts are read, so a caption lands above it.
          this.readChildren(child, look, place);
          this.endParagraph(look, place);
        }
      }
    };
    read(node, style);
    // Without rows no table is written, though a caption read before stays.
    if (rows.length === 0) return;
    const share = /^([\d.]+)%$/.exec(style['width'] ?? '')?.[1];
    const line = { 'w:val': 'single', 'w:sz': 4, 'w:space': 0, 'w:color': 'auto' };
    const sides = ['top', 'left', 'bottom', 'right', 'insideH', 'insideV'].map((side) => xml(`w:${side}`, line));
    const width = share ? { 'w:w': Math.round(Number(share) * 50), 'w:type': 'pct' } : { 'w:w': 0, 'w:type': 'auto' };
    const mirrored = style['text-run'] === 'rtl' ? xml('w:bidiVisual') : [];
    const settings = xml('w:tblPr', {}, mirrored, xml('w:tblW', width), isLined ? xml('w:tblBorders', {}, sides) : []);
    // Tables that touch would be one.
    if (place.blocks.at(-1)?.name === 'w:tbl') place.blocks.push(xml('w:p'));
    place.blocks.push(xml('w:tbl', {}, settings, xml('w:tblGrid'), rows));
  }
}
