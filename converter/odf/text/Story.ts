/*
 * Walks a flow of ODF nodes in document order and turns each into w:p and w:tbl elements. body and
 * blocks both feed write, which calls itself for sections, indexes and what lists contain, while
 * every paragraph in the end comes out of paragraph. Between blocks the story carries state:
 * drawings that wait for their page, a page count, a break left by the block before, and the
 * colour, margins and hiding of the sections around. The order of nodes therefore matters, and one
 * story can't write two flows in turns. Where a Sections object is handed along, it is told of a
 * block before that block is added, so that it can end the section before it.
 */
import type { TargetLinks } from '../../binary/state.ts';
import { sectionEndedBy } from '../../docx/insertedSections.ts';
import { fieldHead, fieldMark } from '../../docx/newFields.ts';
import { markDirections } from '../../docx/textDirections.ts';
import { writeEarly } from '../../xml/writeEarly.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { hexColor, points, twips } from '../base/measures.ts';
import { OdfElement } from '../base/OdfElement.ts';
import type { Properties, StyleSheet } from '../base/StyleSheet.ts';
import { lockedText } from './controls.ts';
import { dropCapOf } from './dropCap.ts';
import { indexInstruction } from './fields.ts';
import { groundRun, hasGround, heightOf } from './grounds.ts';
import { hiddenText, LineWriter } from './LineWriter.ts';
import { levelCount, levelIndent, numberFormat } from './Numbering.ts';
import { isNumbered, outlineLevel, outlineOf, styleId, unnumbered, usualStyle } from './namedStyles.ts';
import { addToParagraph, paragraphElement } from './order.ts';
import {
  emptyLine,
  hyphenation,
  indent,
  isFromRight,
  paragraphProperties,
  shade,
  textEdge,
} from './paragraphProperties.ts';
import { addedData } from './References.ts';
import { runProperties, setSize } from './runProperties.ts';
import type { Sections } from './Sections.ts';
import { mainPart, type TextDocument } from './TextDocument.ts';
import { tableElement } from './tables.ts';

/** The list that paragraphs stand in. */
interface ListPlace {
  /**
   * Changes along with the number when an item of the list looks otherwise, so that later items
   * are compared with the style in use.
   */
  style: OdfElement | undefined;
  /**
   * Counts from zero, while text:level counts from one.
   */
  depth: number;
  /** The instance of the numbering; none for what has no label. */
  number: number | undefined;
}

/** Turns one flow of text into paragraphs and tables: the document, a header, a note, a cell, a text box. */
export class Story {
  /**
   * Shared with the stories that beside makes, so numbering, changes and bookmarks run through all
   * of them.
   */
  readonly document: TextDocument;
  /**
   * Where style names are looked up. Headers and footers get the styles of the masters here, as
   * Sections passes them to beside.
   */
  readonly styles: StyleSheet;
  /**
   * The links of the part that this story is written into; isMain tells the parts apart by them.
   */
  readonly links: TargetLinks;
  /** Drawings that belong to a page go with its first paragraph. */
  private waiting: OdfElement[] = [];
  /** The number of the page that is being written, as far as the file tells where pages end. */
  private page = 1;
  /** What comes before the next paragraph: the last one has ended a page or a column. */
  breakBefore: 'page' | 'column' | undefined;
  /** The room for lines, in twips. */
  private width = 0;
  /** The field of the index whose entries come next. */
  private index: string | undefined;
  /** What sections lend to the paragraphs in them: a colour and room at the sides, in twips. */
  private around: { color: string | undefined; left: number; right: number } = { color: undefined, left: 0, right: 0 };
  /** The text is not to be seen. */
  private isHidden = false;
  /** It is the text of a cell, which begins no page. */
  isInCell = false;

  constructor(document: TextDocument, styles: StyleSheet, links: TargetLinks) {
    this.document = document;
    this.styles = styles;
    this.links = links;
  }

  /** It belongs to the text itself, and not to a header or a note. */
  get isMain(): boolean {
    // Compares the objects themselves: links with equal entries but of another part don't count as
    // the main ones.
    return this.links === this.document.file.linksOf(mainPart);
  }

  /** A story in another part, like a header. */
  beside(links: TargetLinks, styles = this.styles): Story {
    // Only the hiding is handed on. Page count, waiting drawings, breaks and the colour and
    // margins of sections begin afresh, since they belong to the flow of this story.
    const story = new Story(this.document, styles, links);
    story.isHidden = this.isHidden;
    return story;
  }

  /** The text of the document, which may be long. */
  body(nodes: readonly OdfElement[], sections: Sections): XmlElement {
    const body = xml('w:body');
    for (const node of nodes) {
      // The children of the body are the output itself, so Sections finds the block before there
      // when it has to end a section. The width is asked anew for each node, as a new section may
      // have other pages.
      this.write([node], body.children, sections.width, sections);
      writeEarly(body);
    }
    // No page is too far now, so one last paragraph takes all drawings still waiting. Without
    // this, a drawing for page 9 of a text whose count stopped at 7 would be lost.
    this.page = Number.POSITIVE_INFINITY;
    if (this.waiting.length > 0) body.children.push(...this.paragraph(undefined, undefined));
    return body;
  }

  /** @param width the room for lines, in twips */
  blocks(nodes: readonly OdfElement[], width: number, sections?: Sections): XmlElement[] {
    const out: XmlElement[] = [];
    this.write(nodes, out, width, sections);
    this.page = Number.POSITIVE_INFINITY;
    // With no nodes and nothing waiting the result stays empty; Sections relies on that to see
    // that a header has no content.
    if (this.waiting.length > 0) out.push(...this.paragraph(undefined, undefined));
    return out;
  }

  /**
   * Appends to out and returns nothing: callers note the length of out beforehand to find what was
   * added. Without sections, as in a header, no block can begin a section of pages or columns.
   */
  private write(nodes: readonly OdfElement[], out: XmlElement[], width: number, sections?: Sections): void {
    for (const node of nodes) {
      // A width of 0 keeps the one before: lists pass it for blocks that are neither paragraphs
      // nor lists.
      this.width = sections?.width ?? (width || this.width);
      switch (node.name) {
        case 'text:p':
        case 'text:h':
          // Has to come before the paragraph is written: it ends the section before at the last
          // block in out, and it reads breakBefore, which the paragraph replaces.
          sections?.enter(node, 'paragraph', out);
          out.push(...this.paragraph(node, undefined));
          break;
        case 'text:list':
          this.list(node, out, undefined, sections);
          break;
        case 'table:table':
          sections?.enter(node, 'table', out);
          // Two tables in a row would grow together.
          if (out[out.length - 1]?.name === 'w:tbl') out.push(emptyLine());
          // The width is read again because enter may just have changed to pages of another size.
          out.push(this.table(node, sections?.width ?? width));
          break;
        case 'text:section': {
          // Comes before start is taken, as opening columns can add an empty line to out that
          // belongs to the text before. The answer is kept so that closeColumns is called only for
          // columns that were opened.
          const columns = sections?.openColumns(node, out) ?? false;
          const outer = this.isHidden;
          // The condition itself is not carried over; whether the text shows follows from
          // text:is-hidden.
          if (node.get('text:display') === 'condition') this.document.loseFormula();
          this.isHidden ||= node.get('text:display') === 'none' || node.get('text:is-hidden') === 'true';
          const { around } = this;
          const look = this.styles.properties('section', node.get('text:style-name'), 'section');
          // Sections within sections add up: 567 twips outside and 284 inside give 851. Missing
          // and negative margins count as 0.
          const side = (name: string): number => Math.max(twips(look.get(`fo:margin-${name}`)) ?? 0, 0);
          this.around = {
            color: hexColor(look.get('fo:background-color')) ?? around.color,
            left: around.left + side('left'),
            right: around.right + side('right'),
          };
          const start = out.length;
          this.write(node.children, out, width, sections);
          // Field and bookmark are set before the text is locked, since both look for paragraphs
          // directly among the blocks, and locking puts those into one element.
          this.markField(out.slice(start), addedData(node.get('text:name')));
          this.markLinked(
            out.slice(start).find(({ name }) => name === 'w:p'),
            `region ${node.get('text:name')}`,
          );
          // Blocks among which a section of pages ends stay as they are, and an empty section gets
          // no lock.
          if (node.get('text:protected') === 'true' && start < out.length && !out.slice(start).some(sectionEndedBy))
            out.push(lockedText(node.get('text:name'), out.splice(start)));
          // Colour, margins and hiding go back to those outside before the next node is written.
          this.isHidden = outer;
          this.around = around;
          if (columns) sections?.closeColumns(out);
          break;
        }
        case 'text:soft-page-break':
          // Counts breaks between blocks; those inside a paragraph are counted once it is written.
          this.page++;
          break;
        case 'text:tracked-changes':
          // The list of changes stands ahead of the text, so it is known when the marks below name
          // its entries by their ids.
          this.document.changes.read(node);
          break;
        case 'text:change-start':
          this.document.changes.begin(node.get('text:change-id'));
          break;
        case 'text:change-end':
          this.document.changes.end(node.get('text:change-id'));
          break;
        case 'text:change':
          out.push(...this.removed(node));
          break;
        case 'text:numbered-paragraph':
          this.numbered(node, out);
          break;
        case 'text:index-body': {
          const [title] = node.all('text:index-title');
          // The children are written, not the title itself: as a node it would reach the default
          // case and replace the instruction of the index. The title stays outside the field, so
          // making the entries anew leaves it alone.
          if (title) this.write(title.children, out, width, sections);
          const start = out.length;
          this.write(
            node.children.filter((child) => child !== title),
            out,
            width,
            sections,
          );
          this.markField(out.slice(start), this.index);
          // Used once, so that a later body doesn't get the field of this index.
          this.index = undefined;
          break;
        }
        // An index sets its instruction before its children are written, as its body among them
        // reads it. Drawings wait for the next paragraph, and nodes of other names add nothing.
        default:
          // Tables of contents and other indexes show the text that they had last.
          if (/^text:(index-title|.*-index|table-of-content|bibliography)$/.test(node.name)) {
            this.index = indexInstruction(node, this.styles);
            this.write(node.children, out, width, sections);
          } else if (/^draw:/.test(node.name)) this.waiting.push(node);
      }
    }
  }

  /** Marks a paragraph to which links lead. */
  private markLinked(paragraph: XmlElement | undefined, key: string): void {
    const { document } = this;
    // Only what a link leads to gets a bookmark. A link to "#Table1|table" has the key "table
    // Table1", the same that table builds from the name.
    if (!paragraph || !document.references.hasLinkTo(key)) return;
    const marks = [document.bookmarkStart(key), document.bookmarkEnd(key)!];
    // The properties have to stay the first child of a paragraph, so the marks go behind them.
    paragraph.children.splice(paragraph.child('w:pPr') ? 1 : 0, 0, ...marks);
  }

  /** Lets other programs make the entries of an index anew, and what others have added. */
  private markField(blocks: readonly XmlElement[], code: string | undefined): void {
    // The field opens in the first paragraph and closes in the last, which may be the same one;
    // tables between them lie within it. Without a paragraph there is nothing to hold the marks,
    // and no field is made.
    const paragraphs = blocks.filter(({ name }) => name === 'w:p');
    const [first, last] = [paragraphs[0], paragraphs.at(-1)];
    if (!code || !first || !last) return;
    first.children.splice(first.child('w:pPr') ? 1 : 0, 0, ...fieldHead(code));
    last.add(fieldMark('end'));
  }

  /** Paragraphs that were deleted as a whole, while the deletion is still to be reviewed. */
  private removed(node: OdfElement): XmlElement[] {
    const { changes } = this.document;
    const deletion = changes.deleted(node.get('text:change-id'));
    if (!deletion) return [];
    // The deletion becomes the content of a made-up paragraph with the style of the first deleted
    // one, so the usual way through paragraph writes it.
    const line = new OdfElement('text:p');
    const style = deletion.content[0]?.get('text:style-name');
    if (style) line.attributes.push('text:style-name', style);
    line.content.push(node);
    const paragraphs = this.paragraph(line, undefined);
    const last = paragraphs.at(-1)!;
    const properties = last.child('w:pPr') ?? xml('w:pPr');
    // The w:rPr within w:pPr belongs to the end of the paragraph. With w:del there, accepting the
    // deletion removes the paragraph too, and not just its text.
    if (!properties.child('w:rPr')) properties.add(xml('w:rPr', {}, changes.element('w:del', deletion)));
    if (!last.child('w:pPr')) last.children.unshift(properties);
    return paragraphs;
  }

  /** A paragraph that says by itself where it stands in a list. */
  private numbered(node: OdfElement, out: XmlElement[]): void {
    const style = this.styles.find('text:list-style', node.get('text:style-name'));
    const number = style && this.document.numbering.instanceOf(style, undefined, this.styles);
    // Level 3 gives depth 2. Levels outside the range are brought back into it by count.
    const place: ListPlace = { style, depth: node.count('text:level', 1, levelCount) - 1, number };
    for (const block of node.children) out.push(...this.paragraph(block, place));
  }

  /**
   * Word has no such breaks for tables as a whole, so they are told to paragraphs in the cells.
   * The table also uses up a break left by the block before and leaves its own for the next.
   */
  private table(node: OdfElement, width: number): XmlElement {
    const table = tableElement(node, this, width);
    const properties = this.styles.properties('table', node.get('table:style-name'), 'table');
    const first = table.find('w:tr', 'w:tc', 'w:p');
    const rows = table.children.filter(({ name }) => name === 'w:tr');
    this.markLinked(first, `table ${node.get('table:name')}`);
    // A table begins a page, and stays with what follows, through its paragraphs.
    const tell = (paragraph: XmlElement | undefined, property: XmlElement): void => {
      if (paragraph) addToParagraph(paragraph, property);
    };
    if (properties.get('fo:break-before') === 'page' || this.breakBefore === 'page')
      tell(first, xml('w:pageBreakBefore'));
    this.breakBefore = properties.get('fo:break-after') === 'page' ? 'page' : undefined;
    const isWhole = properties.get('style:may-break-between-rows') === 'false';
    const staysWithNext = properties.get('fo:keep-with-next') === 'always';
    // In an unbreakable table of three rows, the first two are kept with the next one. If the
    // table is to stay with what follows, the third is as well.
    for (const row of isWhole || staysWithNext ? rows : [])
      if (staysWithNext || row !== rows.at(-1)) tell(row.find('w:tc', 'w:p'), xml('w:keepNext'));
    return table;
  }

  /**
   * Writes a list and, by calling itself, those within it. The place is one object for all items,
   * so a numbering begun at one item goes on with the next.
   */
  private list(node: OdfElement, out: XmlElement[], outer: ListPlace | undefined, sections?: Sections): void {
    const { numbering } = this.document;
    const depth = outer ? outer.depth + 1 : 0;
    const named = node.get('text:style-name');
    const first = outer ? undefined : [...node.descendants('text:p')][0];
    const ofParagraph = this.styles.attribute('paragraph', first?.get('text:style-name'), 'style:list-style-name');
    // The name at the list counts first, then that in the style of its first paragraph, which is
    // asked for outermost lists only, then the style of the list around.
    const style = this.styles.find('text:list-style', named ?? ofParagraph) ?? outer?.style;
    // A list within another of the same style goes on with its numbering, one level deeper;
    // another style brings its own.
    const isSame = outer !== undefined && style === outer.style;
    const number = isSame ? outer.number : style && numbering.instanceOf(style, node, this.styles);
    const place: ListPlace = { style, depth, number };
    for (const item of node.children) {
      const own = outer ? undefined : this.styles.find('text:list-style', item.get('text:style-override'));
      const look = own ?? style;
      // An item may look otherwise, and counts with the others.
      if (look && look !== place.style && place.number !== undefined) {
        // After two items, a third with another style begins a new instance at the next number, so
        // the count doesn't fall back to the start. An item without an override returns to the
        // style of the list in the same way.
        place.number = numbering.beginAnew(look, this.styles, depth, numbering.nextOf(place.number), node);
        place.style = look;
      }
      const start = item.get('text:start-value');
      // The items behind go on from this number, as the place keeps the new instance. A value that
      // can't be read counts as 0.
      if (look && start !== undefined)
        place.number = numbering.beginAnew(look, this.styles, depth, Number(start) || 0, node);
      // Only the first paragraph of an item shows the label; further ones, and those of list
      // headers, get a copy of the place without a number.
      let isLabelled = item.name === 'text:list-item';
      for (const block of item.children) {
        if (block.name === 'text:list') this.list(block, out, place, sections);
        else if (block.name === 'text:p' || block.name === 'text:h') {
          sections?.enter(block, 'paragraph', out);
          out.push(...this.paragraph(block, isLabelled ? place : { ...place, number: undefined }));
          // Only outermost items can have another style, and only then is the next number asked
          // for, so deeper ones needn't be counted.
          if (isLabelled && depth === 0 && place.number !== undefined) numbering.count(place.number);
          isLabelled = false;
        } else this.write([block], out, 0, sections);
      }
    }
  }

  /**
   * Gives the label of a list paragraph and, where needed, its indent; left is the margin set by
   * the paragraph's automatic styles, in twips.
   */
  private listProperties(place: ListPlace, left: number | undefined): XmlElement[] {
    const level = place.style && this.document.numbering.level(place.style, place.depth);
    const from = levelIndent(level);
    const label = (id: number): XmlElement => {
      const depth = xml('w:ilvl', { 'w:val': Math.min(place.depth, levelCount - 1) });
      return xml('w:numPr', {}, depth, xml('w:numId', { 'w:val': id }));
    };
    // The id 0 switches numbering off, also one that comes from the style. The indent of the level
    // is then written out, without an offset of the first line, to line the text up with that of
    // the item.
    if (place.number === undefined)
      return [label(0), indent(from.left + (from.isAdded ? (left ?? 0) : 0), undefined, 0)!];
    // Otherwise the indent of the numbering level holds by itself. Where margins are added, 720
    // twips of the level and 360 of the paragraph give 1080.
    const isMoved = from.isAdded && left;
    return isMoved ? [label(place.number), indent(from.left + left, undefined, from.first)!] : [label(place.number)];
  }

  /**
   * Numbers a heading by the outline of the document; depth counts from zero. There is no number
   * where the level has no format or the heading is marked as a list header.
   */
  private headingNumber(node: OdfElement, depth: number): XmlElement | undefined {
    const outline = outlineOf(this.styles);
    const level = outline && this.document.numbering.level(outline, depth);
    if (!level || !numberFormat(level.get('style:num-format')) || node.get('text:is-list-header') === 'true')
      return undefined;
    if (this.styles.attribute('paragraph', node.get('text:style-name'), 'style:list-style-name') === '')
      return undefined;
    const { numbering } = this.document;
    const usual = level.count('text:start-value', 0, 32_767, 1);
    // A restart takes the start value of the heading, or else that of its level; other headings
    // share the instance of the outline.
    const id =
      node.get('text:restart-numbering') === 'true'
        ? numbering.restart(outline, this.styles, depth, node.count('text:start-value', 0, 32_767, usual))
        : numbering.instanceOf(outline, undefined, this.styles);
    return xml('w:numPr', {}, xml('w:ilvl', { 'w:val': depth }), xml('w:numId', { 'w:val': id }));
  }

  /** What lies behind a paragraph, if it is more than a colour. */
  private ground(node: OdfElement, look: Properties): XmlElement | undefined {
    if (!hasGround(look)) return undefined;
    const side = (name: string): number => points(look.side('fo:margin', name)) ?? 0;
    // Points from here on: a width of 9638 twips is 481.9 before the margins come off.
    const width = this.width / 20 - side('left') - side('right');
    const height = heightOf([node], width, this) - side('top') - side('bottom');
    const place = { x: side('left'), y: side('top') };
    return groundRun(look, { ...place, width, height, across: 'column', down: 'paragraph' }, this);
  }

  /** Mostly one paragraph: more where one was deleted within it and the deletion is still to be reviewed. */
  private paragraph(node: OdfElement | undefined, place: ListPlace | undefined): XmlElement[] {
    const { styles, document } = this;
    const name = node?.get('text:style-name') ?? usualStyle(styles);
    const chain = styles.chain('paragraph', name);
    // Automatic styles have no name in the result, so what they say is written at the paragraph
    // itself. The first common style is named by w:pStyle, and whole has the values of both
    // together, for questions about what holds in the end.
    const own = chain.filter((style) => style.isAutomatic);
    const common = chain.find((style) => !style.isAutomatic);
    const direct = styles.gather(own, 'paragraph');
    const said = styles.gather(own, 'text');
    const isHidden =
      this.isHidden ||
      node?.children.some((one) => one.name === 'text:hidden-paragraph' && one.get('text:is-hidden') === 'true');
    const letters = isHidden ? hiddenText.over(said) : said;
    const whole = styles.properties('paragraph', name, 'paragraph');
    const properties = paragraphProperties(direct, whole, document.habits, place !== undefined);
    properties.push(...hyphenation(said, styles));
    if (common) properties.push(xml('w:pStyle', { 'w:val': styleId('paragraph', common.name) }));
    // Read before it is replaced below by the break that this paragraph leaves for the next.
    const { breakBefore } = this;
    if (breakBefore === 'page') properties.push(xml('w:pageBreakBefore'));
    // The value 0 overrules a break that the named style would bring into the cell.
    if (this.isInCell && whole.get('fo:break-before') === 'page')
      properties.push(xml('w:pageBreakBefore', { 'w:val': 0 }));
    const breakAfter = whole.get('fo:break-after');
    this.breakBefore = breakAfter === 'page' || breakAfter === 'column' ? breakAfter : undefined;
    if (place) {
      const moved = this.listProperties(place, twips(direct.side('fo:margin', 'left')));
      // The place of a paragraph that was set by hand counts more than that of its list.
      const hasOwn = properties.some((property) => property.name === 'w:ind') && moved.length < 2;
      properties.push(...moved.filter((property) => property.name !== 'w:ind' || !hasOwn));
    } else if (node?.name === 'text:h') {
      const number = this.headingNumber(node, node.count('text:outline-level', 1, 9) - 1);
      if (number) properties.push(number);
    }
    if (node?.name === 'text:h') properties.push(outlineLevel(String(node.count('text:outline-level', 1, 9)))!);
    else if (chain.some((style) => style.node.count('style:default-outline-level', 0, 9, 0) > 0))
      properties.push(outlineLevel('')!);
    // Asked only after lists and headings have added their numbers. A paragraph without one would
    // otherwise take the numbering of its named style.
    const isCounted = properties.some((property) => property.name === 'w:numPr');
    if (common && !isCounted && isNumbered(common.name, styles, document.numbering))
      properties.push(...unnumbered(whole));
    const { color, left, right } = this.around;
    // The paragraph's own colour covers that of the section.
    if (color && !hexColor(whole.get('fo:background-color'))) properties.push(shade(color));
    if ((left || right) && !place)
      properties.push(
        indent(left + textEdge(whole, 'left'), right + textEdge(whole, 'right'), twips(whole.get('fo:text-indent')))!,
      );
    const line = new LineWriter(this, letters, styles.properties('paragraph', name, 'text'));
    // A break before the very first text begins no second page, so hasText is set only after this.
    if (whole.get('fo:break-before') === 'page' && document.hasText) this.page++;
    document.hasText = true;
    // Drawings for pages ahead go on waiting. Page breaks within this paragraph are counted after
    // its text, so they matter from the next paragraph on.
    const here = this.waiting.filter((drawing) => drawing.count('text:anchor-page-number', 1, 100_000) <= this.page);
    this.waiting = this.waiting.filter((drawing) => !here.includes(drawing));
    for (const drawing of here) line.write([drawing]);
    // Unlike a page break, a column break is no property of a paragraph but stands among its runs.
    if (whole.get('fo:break-before') === 'column' || breakBefore === 'column')
      line.add(xml('w:br', { 'w:type': 'column' }));
    const heading = node?.name === 'text:h' ? node.text.trim() : '';
    // The key has the bare text, as the key of a link does: "#1.2.Intro|outline" loses its numbers
    // and becomes "heading Intro".
    if (heading) line.markLinked(`heading ${heading}`);
    if (node) {
      line.isOneDrawing = node.content.length === 1;
      line.write(node.content);
      for (const _ of node.descendants('text:soft-page-break')) this.page++;
    }
    const mark = runProperties(letters, styles);
    // A size in per cent says nothing without the style it relates to, so the mark gets the size
    // worked out from the whole chain.
    if (letters.get('fo:font-size')?.endsWith('%')) setSize(mark, styles.properties('paragraph', name, 'text'));
    const lines = line.finish();
    const size = styles.properties('paragraph', name, 'text').fontSize() ?? 12;
    const ground = node && this.ground(node, whole);
    if (ground) lines[0]!.runs.unshift(ground);
    const dropCap = place
      ? undefined
      : dropCapOf(
          whole.child('style:drop-cap'),
          lines[0]!.runs,
          whole,
          size,
          properties.find((one) => one.name === 'w:pStyle'),
        );
    return [
      ...(dropCap ? [dropCap] : []),
      ...lines.map(({ runs, change }) => {
        // A change has to stand before the other properties of the paragraph mark.
        const run = change ? [change, ...mark] : mark;
        const markElement = run.length > 0 ? [xml('w:rPr', {}, run)] : [];
        const paragraph = xml('w:p', {}, paragraphElement([...properties, ...markElement]), runs);
        return markDirections(paragraph, isFromRight(whole, document.habits) === true);
      }),
    ];
  }
}
