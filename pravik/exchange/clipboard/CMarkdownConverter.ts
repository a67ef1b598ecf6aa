/*
 * Writes the chosen elements of a document as one string, in document order. HandleChildElement
 * sends an element to the method for its kind, and containers come back to it through children,
 * which gathers neighbouring runs so that runs can mark them together. HandleParagraph decides
 * between heading, code line, list item, quote and plain text. Fields carry what one paragraph
 * leaves for the next: open lists, an open code block, the last item numbers. References collect
 * notes on the way, so the notes can be written once the text is done.
 */
import { c_oKweNumberingFormat as formats } from '../../common/base/codes/numberingFormats.ts';
import { para_Drawing, para_Kept, para_NewLine } from '../../common/base/codes/paraItems.ts';
import {
  reviewtype_Remove,
  vertalign_SubScript,
  vertalign_SuperScript,
} from '../../common/base/codes/textFormatting.ts';
import { g_image_loader } from '../../common/base/globals.ts';
import { CImageShape } from '../../common/shapes/objects/CImageShape.ts';
import type { CDocument } from '../../word/document/CDocument.ts';
import type { ParaDrawing } from '../../word/drawing/ParaDrawing.ts';
import type { CFootEndnote } from '../../word/notes/CFootEndnote.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { CRunBreak } from '../../word/run/elements/CRunBreak.ts';
import type { CRunKept } from '../../word/run/elements/CRunKept.ts';
import { noteOf } from '../../word/run/elements/noteReferences.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import {
  type ApiElement,
  type ApiEquation,
  type ApiHyperlink,
  type ApiParagraph,
  type ApiRun,
  type ApiTable,
  type ApiTableCell,
  type ApiTableRow,
  blockElements,
  chosenElements,
} from './apiElements.ts';
import { escapeHtml } from './CopyElement.ts';
import { isLabelOfHtml, labelOf, listTypes } from './copyText.ts';

export type OutputKind = 'markdown' | 'html';
/**
 * With open or close, one side of the wrapping is left out, for callers that write the other side
 * later or need none.
 */
type WrapMode = 'open' | 'close' | 'wholly';

export interface MarkdownConfig {
  convertType: OutputKind;
  /** Headings are tags in Markdown too. */
  htmlHeadings?: boolean;
  /** Pictures stand in the text themselves, not their addresses. */
  base64img?: boolean;
  /** A title is written as a heading of the first level. */
  demoteHeadings?: boolean;
  /** False gives the markup of HTML as text that can be read. */
  renderHTMLTags?: boolean;
}

/**
 * The index is the heading level counted from 0, so level 0 is h1. Callers must clamp deeper
 * levels to the last entry.
 */
const headingTags = ['<h1>', '<h2>', '<h3>', '<h4>', '<h5>', '<h6>'] as const;
/**
 * Tested anywhere in the font name and without regard to case, so both Courier New and DejaVu Sans
 * Mono count.
 */
const monospace = /courier|consolas|mono|menlo|lucida console|cousine|fixedsys|terminal/i;
const fence = '```';

/**
 * The tag serves HTML and table cells, the symbol serves Markdown. Marks are compared by identity,
 * so use the objects in marks and don't make copies.
 */
interface Mark {
  readonly tag: string;
  readonly symbol: string;
  readonly style?: string;
}
/**
 * Superscript, subscript and underline have no symbol; marksOf gives them out only where tags are
 * written, so an empty symbol never gets into the text.
 */
const marks = {
  superscript: { tag: '<sup>', symbol: '' },
  subscript: { tag: '<sub>', symbol: '' },
  underline: { tag: '<span>', symbol: '', style: 'text-decoration:underline' },
  bold: { tag: '<strong>', symbol: '**' },
  italic: { tag: '<em>', symbol: '*' },
  strikeout: { tag: '<del>', symbol: '~~' },
  code: { tag: '<code>', symbol: '`' },
} satisfies Record<string, Mark>;

/** Letters that would mean something but themselves. */
const markdownSign = /^[\\`*_[\]#~|]$/;
/**
 * Takes one letter at a time, because the pattern is anchored at both ends; a longer string would
 * pass it by. A star gets a backslash, and what is no Markdown sign goes through escapeHtml, since
 * Markdown lets raw tags through.
 */
const escapeMarkdown = (letter: string): string => (markdownSign.test(letter) ? `\\${letter}` : escapeHtml(letter));

/** What would make a list, a heading or a line across the page of a line that begins with it. */
const lineSign = /^(\s*\d*)(?=[-+=.)](?:[\s=-]|$))/gm;

/**
 * Keeps the name and drops the attributes, so an ol tag with a style still ends as a plain ol.
 */
const closing = (tag: string): string => tag.replace(/^<(\w+).*$/, '</$1>');
const attribute = (name: string, value: number, usual: number): string =>
  value === usual ? '' : ` ${name}="${value}"`;

/** Turns a text document, or what is selected of it, into Markdown or HTML. */
export class CMarkdownConverter {
  /**
   * Whether the paragraph before was written as a list item. HandleParagraph reads it before
   * listItem or a code line sets it anew.
   */
  isNumbering = false;
  /**
   * True while the text of a heading is being made: runs then leave out bold, line breaks vanish
   * and the label is spelled out.
   */
  isHeading = false;
  /**
   * Has two uses. While a paragraph's text is made, it says that this is code; after codeLine it
   * says whether the block is still open for the next paragraph.
   */
  isCodeBlock = false;
  /**
   * Inside a cell, marks, headings and quotes are written as tags in Markdown too.
   */
  isTableCellContent = false;
  isQuoteLine = false;
  currNumberingLvl = -1;
  /** The tags of the lists that are open, the outermost first. */
  openedListsHtml: string[] = [];
  /** The number of the last item of each of them. */
  private readonly lastNumbers: number[] = [];
  /** In Markdown: the levels of the items that the next one may stand in. */
  private outerLevels: number[] = [];
  /** The notes that the text has referred to. */
  private readonly notes: CFootEndnote[] = [];

  constructor(
    readonly Config: MarkdownConfig,
    private readonly document: CDocument,
  ) {}

  DoMarkdown(): string {
    return this.convert('markdown');
  }

  DoHtml(): string {
    const html = this.convert('html');
    // The finished result is escaped as a whole, so text that was escaped on the way is escaped a
    // second time and shows up as HTML source.
    return this.Config.renderHTMLTags === false ? escapeHtml(html) : html;
  }

  private convert(kind: OutputKind): string {
    // The order counts: the left side fills the notes while it writes the references, and the
    // right side empties them.
    return this.elements(chosenElements(this.document), kind) + this.writeNotes(kind);
  }

  private elements(elements: readonly ApiElement[], kind: OutputKind): string {
    // The lists are closed after the last element has been handled, as the left operand is worked
    // out first.
    return elements.map((element) => this.HandleChildElement(element, kind)).join('') + this.closeLists(-1);
  }

  /** The notes stand below the text. */
  private writeNotes(kind: OutputKind): string {
    // Taking the notes out at once leaves the list empty for the next conversion. The index plus 1
    // is the number that reference gave out, so links and notes agree.
    const notes = this.notes.splice(0).map((note, index) => {
      const text = this.elements(note.Content.flatMap(blockElements), kind).trim();
      const name = `note${index + 1}`;
      if (kind === 'html') return `<li id="${name}">${text}</li>\n`;
      // What goes on in a note is indented.
      return `\n[^${index + 1}]: ${text.replace(/\n(?=.)/g, '\n    ')}\n`;
    });
    return kind === 'html' && notes.length ? `<ol>\n${notes.join('')}</ol>\n` : notes.join('');
  }

  HandleChildElement(element: ApiElement, kind: OutputKind): string {
    switch (element.GetClassType()) {
      case 'paragraph':
        return this.HandleParagraph(element as ApiParagraph, kind);
      case 'hyperlink':
        return this.HandleHyperlink(element as ApiHyperlink, kind);
      case 'run':
        return this.HandleRun(element as ApiRun, kind);
      case 'equation':
        return this.equation(element as ApiEquation, kind);
      case 'table':
        return this.HandleTable(element as ApiTable, kind);
      case 'tableRow':
        return this.HandleTableRow(element as ApiTableRow, kind);
      case 'tableCell':
        return this.HandleTableCell(element as ApiTableCell);
      default:
        return '';
    }
  }

  /**
   * Runs are held back until something else comes, so that bold text split over three runs gets
   * one pair of marks and not three. A null child also ends such a group, but writes nothing.
   */
  private children(
    parent: { GetElementsCount(): number; GetElement(index: number): ApiElement | null },
    kind: OutputKind,
  ): string {
    let text = '';
    let runs: ParaRun[] = [];
    for (let index = 0; index < parent.GetElementsCount(); index++) {
      const child = parent.GetElement(index);
      if (child?.GetClassType() === 'run') {
        runs.push((child as ApiRun).Run);
        continue;
      }
      // The runs gathered so far must be written before the child, or the text would change its
      // order.
      text += this.runs(runs, kind);
      runs = [];
      if (child) text += this.HandleChildElement(child, kind);
    }
    return text + this.runs(runs, kind);
  }

  WrapInTag(text: string, tag: string, mode: WrapMode = 'wholly', style = ''): string {
    // Only the first closing bracket is replaced, which is the end of the opening tag. The style
    // never reaches the closing tag.
    const opening = style ? tag.replace('>', ` style="${escapeHtml(style)};">`) : tag;
    if (mode === 'open') return opening + text;
    return mode === 'close' ? text + closing(tag) : opening + text + closing(tag);
  }

  WrapInSymbol(text: string, symbol: string, mode: WrapMode = 'wholly'): string {
    if (mode === 'open') return symbol + text;
    return mode === 'close' ? text + symbol : symbol + text + symbol;
  }

  // Paragraphs

  private styleName(paragraph: Paragraph | undefined): string {
    return (paragraph?.Pr.PStyle && this.document.Styles?.GetName(paragraph.Pr.PStyle)) || '';
  }

  /** −1 for what is no heading. */
  private headingLevel(paragraph: Paragraph): number {
    const name = this.styleName(paragraph);
    // The name must contain one of these words before the styles are asked for a level, so other
    // styles stay plain text.
    if (!/heading|title|subtitle/i.test(name)) return -1;
    const own = this.document.Styles?.GetHeadingLevelByName(name) ?? -1;
    const level = name === 'Title' ? 0 : name === 'Subtitle' ? 1 : own;
    // Demoting moves level 0 to 1, so a Title begins with two number signs and not one. Levels
    // from 1 on stay as they are.
    return level === 0 && this.Config.demoteHeadings ? 1 : level;
  }

  /** Text that begins and ends in a font of equal letters is code. */
  private isCodeLine(paragraph: Paragraph | undefined): boolean {
    const runs: ParaRun[] = [];
    paragraph?.CheckRunContent((run) => {
      if (run.Content.some((element) => element.IsText())) runs.push(run);
      return false;
    });
    const isCode = (run: ParaRun | undefined): boolean =>
      run !== undefined && monospace.test(run.Get_CompiledPr(false).RFonts.Ascii?.Name ?? '');
    // Only the first and last run with text are tested, so other fonts in between don't matter. A
    // paragraph without text has neither and is no code, which also ends a block.
    return isCode(runs[0]) && isCode(runs.at(-1));
  }

  HandleParagraph(element: ApiParagraph, kind: OutputKind): string {
    const { Paragraph: paragraph } = element;
    const isHtml = kind === 'html';
    const asTags = isHtml || this.isTableCellContent;
    const level = this.headingLevel(paragraph);
    // Headings and numbered paragraphs are never code lines, whatever their font.
    const isCode = level < 0 && !paragraph.GetNumPr()?.IsValid() && this.isCodeLine(paragraph);
    this.isHeading = level >= 0;
    this.isQuoteLine = /^(?:Intense )?Quote$/.test(this.styleName(paragraph));
    // What the paragraph before left behind has to be read here, since the lines below overwrite
    // it for this one.
    const { isCodeBlock: wasCode, isNumbering: wasList } = this;
    this.isCodeBlock = isCode;
    const label = this.labelAsText(paragraph, isHtml);
    const spell = asTags ? escapeHtml : escapeMarkdown;
    const written = (label ? `${Array.from(label, spell).join('')} ` : '') + this.children(element, kind);
    // Leading blanks go because four of them would make code in Markdown. A text that begins with
    // "1. " becomes "1\. ", so that it doesn't turn into a list; this holds for lines after a
    // break as well.
    const text = isCode || asTags ? written : written.trimStart().replace(lineSign, '$1\\');
    this.isHeading = false;
    if (isCode) this.isNumbering = false;
    // A code line is never an item, so the open lists end before it. codeLine then sets
    // isCodeBlock for the next paragraph.
    if (isCode) return this.closeLists(-1) + this.codeLine(text, element, isHtml, wasCode);
    // A label already spelled out in the text must not be counted again by a list, hence the test
    // for null.
    const item = this.listItem(paragraph, text, isHtml, label === null);
    if (item !== null) return item;
    // In Markdown an empty line ends a list.
    const isItem = label !== null && level < 0 && !asTags;
    const gap = wasList && !isHtml ? '\n' : '';
    // An item with a label that lists there don't have stands in the one above it all the same.
    const before = this.closeLists(isItem ? (paragraph.GetNumPr()?.Lvl ?? 0) - 1 : -1) + gap + this.indentOfItem();
    const end = isHtml ? '\n' : '\n\n';
    if (level >= 0) {
      const tag = headingTags[Math.min(level, headingTags.length - 1)]!;
      const isTag = asTags || this.Config.htmlHeadings === true;
      // Level 0 gives one sign, level 2 three; from level 5 on there are six, the most that
      // Markdown knows.
      const symbol = '#'.repeat(Math.min(level + 1, headingTags.length));
      return before + (isTag ? this.WrapInTag(text, tag) : this.WrapInSymbol(text, `${symbol} `, 'open')) + end;
    }
    if (this.isQuoteLine)
      return before + (asTags ? this.WrapInTag(text, '<blockquote>') : this.WrapInSymbol(text, '>', 'open')) + end;
    return before + (isHtml ? this.WrapInTag(text, '<p>') : text) + end;
  }

  /** Lines of code that follow each other are one block. */
  private codeLine(text: string, element: ApiParagraph, isHtml: boolean, isOpen: boolean): string {
    const next = element.GetNext()?.Paragraph;
    // The next paragraph is looked at in advance, because the end of the block is written along
    // with its last line. A style or a number on it ends the block, even if its font would fit.
    const goesOn = this.isCodeLine(next) && !next?.GetNumPr()?.IsValid() && !next?.Pr.PStyle;
    const start = isHtml ? '\n<pre class="prettyprint">\n' : `\n${fence}\n`;
    const end = isHtml ? '\n</pre>\n' : `\n${fence}\n`;
    this.isCodeBlock = goesOn;
    // Of three lines, the first writes the start and a line break, the second just its text and a
    // line break, the third its text and the end.
    return (isOpen ? '' : start) + text + (goesOn ? '\n' : end);
  }

  /** The label of a heading, or one that lists here don't have; null where a list gives it. */
  private labelAsText(paragraph: Paragraph, isHtml: boolean): string | null {
    const label = labelOf(paragraph, paragraph.Get_CompiledPr2(false).ParaPr, this.document);
    if (!label || label.format === formats.Bullet) return null;
    // Markdown counts in digits alone.
    const isOfList = isLabelOfHtml(label) && (isHtml || label.format === formats.Decimal);
    // A heading is not written as an item, so its number would be lost if it weren't spelled out
    // here.
    return isOfList && !this.isHeading ? null : label.text;
  }

  private listItem(paragraph: Paragraph, text: string, isHtml: boolean, isOfList: boolean): string | null {
    const numPr = paragraph.GetNumPr();
    const level = numPr?.Lvl ?? 0;
    const definition =
      isOfList && numPr?.IsValid() ? this.document.Numbering.GetNum(numPr.NumId!)?.GetLvl(level) : null;
    // Set on both ways out, so the next paragraph learns whether a list came before it.
    this.isNumbering = Boolean(definition);
    this.currNumberingLvl = definition ? level : -1;
    if (!definition) return null;
    const isBullet = definition.Format === formats.Bullet || definition.Format === formats.None;
    const number = paragraph.getNumberingCounters()?.at(level) ?? 1;
    if (!isHtml) {
      // Items on the same or a deeper level can't hold this one. With levels 0, 2, 1 in turn, the
      // second and the third both stand in the first and are indented by four blanks. The indent
      // must be read before this level is pushed.
      this.closeLists(level - 1);
      const indent = this.indentOfItem();
      this.outerLevels.push(level);
      return `${indent}${isBullet ? '-' : `${number}.`} ${text}\n`;
    }
    const type = listTypes[definition.Format] ?? 'decimal';
    const numbered = this.WrapInTag('', '<ol>', 'open', type === 'decimal' ? '' : `list-style-type:${type}`);
    const tag = isBullet ? '<ul>' : numbered;
    let before = this.closeLists(level);
    // A list of another kind on the same level can't take the item, so it ends and a new one
    // begins, as with bullets after numbers.
    if (this.openedListsHtml.length === level + 1 && this.openedListsHtml[level] !== tag)
      before += this.closeLists(level - 1);
    // The position in openedListsHtml is the level, so skipped levels are opened too: a first item
    // on level 2 opens three lists. lastNumbers grows in step.
    while (this.openedListsHtml.length <= level) {
      this.openedListsHtml.push(tag);
      this.lastNumbers.push(0);
      before += `${tag}\n`;
    }
    // Lists go on behind other text, and begin anywhere.
    const value = isBullet ? '' : attribute('value', number, this.lastNumbers[level]! + 1);
    // After item 4, item 5 needs no value, but item 7 gets one. A newly opened list starts from 0,
    // so a first item with number 1 has none either.
    this.lastNumbers[level] = number;
    return `${before}<li${value}>${text}</li>\n`;
  }

  private indentOfItem(): string {
    return '    '.repeat(this.outerLevels.length);
  }

  /** Ends the lists below a level. */
  private closeLists(level: number): string {
    this.lastNumbers.splice(level + 1);
    // These are filtered by value and not cut by position, because levels may be missing among
    // them. In Markdown this is the whole effect, as no tags are open there.
    this.outerLevels = this.outerLevels.filter((outer) => outer <= level);
    return this.openedListsHtml
      .splice(level + 1)
      .reverse()
      .map((tag) => `${closing(tag)}\n`)
      .join('');
  }

  // Text

  HandleHyperlink(element: ApiHyperlink, kind: OutputKind): string {
    const address = element.GetLinkedText();
    // Marks are opened and closed within the link, since children ends them before it returns.
    const text = this.children(element, kind);
    return kind === 'html' ? `<a href="${escapeHtml(address)}">${text}</a>` : `[${text}](${address})`;
  }

  private equation(element: ApiEquation, kind: OutputKind): string {
    const spell = kind === 'html' || this.isTableCellContent ? escapeHtml : escapeMarkdown;
    return this.isCodeBlock && kind === 'markdown' ? element.GetText() : [...element.GetText()].map(spell).join('');
  }

  HandleRun({ Run: run }: ApiRun, kind: OutputKind): string {
    return this.runs([run], kind);
  }

  /** What runs have in common is marked once, around all of them. */
  private runs(given: readonly ParaRun[], kind: OutputKind): string {
    // Whoever reads the result would see what is hidden here.
    const runs = given.filter((run) => run.GetReviewType() !== reviewtype_Remove && !run.isHidden());
    const isHtml = kind === 'html' || this.isTableCellContent;
    // A stack, the outermost mark first. Marks must be closed in the reverse order, or tags and
    // symbols would cross.
    const open: Mark[] = [];
    let text = '';
    let blanks = '';
    const closeFrom = (index: number): void => {
      for (const { tag, symbol } of open.splice(index).reverse()) text += isHtml ? closing(tag) : symbol;
    };
    const looks = runs.map((run) => this.marksOf(run, isHtml));
    /** What goes on longest stands around the others; in code, a mark is a letter like any other. */
    const reach = (mark: Mark, from: number): number => {
      // The first later run without the mark ends its reach. If the first of two runs is bold and
      // italic and the second only bold, bold reaches 2 and italic 1, so bold is opened first.
      // Code counts as 0 and ends up innermost.
      const end = looks.findIndex((look, index) => index > from && !look.includes(mark));
      return mark === marks.code ? 0 : end < 0 ? looks.length : end;
    };
    for (const [index, run] of runs.entries()) {
      const own = looks[index]!;
      // Of code in Markdown, every letter stands for itself.
      const isCode = kind === 'markdown' && (this.isCodeBlock || (own.includes(marks.code) && !isHtml));
      const written = this.textOf(run, kind, isCode ? String : isHtml ? escapeHtml : escapeMarkdown);
      if (this.isCodeBlock) {
        text += written;
        continue;
      }
      // Markdown knows marks only right beside letters.
      const [, start, core, end] = /^((?:\s|\\\n)*)(.*?)((?:\s|\\\n)*)$/s.exec(written)!;
      // A run of nothing but blanks neither opens nor closes marks, so a plain space between two
      // bold words stays inside one pair.
      if (!core) {
        blanks += written;
        continue;
      }
      const others = own.filter((mark) => !open.includes(mark));
      // Finds the outermost mark that has to end. Everything inside it closes too, even what this
      // run still has. Open code also ends when other marks are to be added, as they may not stand
      // within it.
      const last = open.findIndex((mark) => !own.includes(mark) || (mark === marks.code && others.length > 0));
      if (last >= 0) closeFrom(last);
      // Blanks held back go behind the closing marks and before the opening ones, so bold "one "
      // before plain "two" leaves the space outside the bold.
      text += blanks + start;
      // Worked out again, because closing may have ended marks that this run still needs; those
      // are reopened here.
      const added = own.filter((mark) => !open.includes(mark));
      for (const mark of added.sort((one, other) => reach(other, index) - reach(one, index))) {
        text += isHtml ? this.WrapInTag('', mark.tag, 'open', mark.style) : mark.symbol;
        open.push(mark);
      }
      text += core;
      blanks = end!;
    }
    closeFrom(0);
    return text + blanks;
  }

  private marksOf(run: ParaRun, isHtml: boolean): Mark[] {
    const { Bold, Italic, Strikeout, DStrikeout, Underline, VertAlign, RFonts } = run.Get_CompiledPr(false);
    const all: readonly (readonly [isOn: boolean | undefined, mark: Mark])[] = [
      [isHtml && VertAlign === vertalign_SuperScript, marks.superscript],
      [isHtml && VertAlign === vertalign_SubScript, marks.subscript],
      [isHtml && Underline, marks.underline],
      // Headings are bold anyway.
      [Bold && !this.isHeading, marks.bold],
      [Italic, marks.italic],
      [Strikeout || DStrikeout, marks.strikeout],
      [monospace.test(RFonts.Ascii?.Name ?? ''), marks.code],
    ];
    return all.flatMap(([isOn, mark]) => (isOn ? mark : []));
  }

  /**
   * Letters and kept text go through spell, while spaces and tabs stay as they are. Whatever is
   * none of the kinds tested is asked for a note, and gives nothing if it has none.
   */
  private textOf(run: ParaRun, kind: OutputKind, spell: (letter: string) => string): string {
    let text = '';
    for (const element of run.Content) {
      if (element.IsText()) text += spell(String.fromCodePoint(element.GetCodePoint()));
      else if (element.IsSpace()) text += String.fromCodePoint(element.GetCodePoint());
      else if (element.IsTab()) text += '\t';
      else if (element.Type === para_Kept) text += Array.from((element as CRunKept).GetText(), spell).join('');
      else if (element.Type === para_NewLine) text += this.lineBreak(element as CRunBreak, kind);
      else if (element.Type === para_Drawing) text += this.picture(element as ParaDrawing, kind);
      else text += this.reference(noteOf(element), kind);
    }
    return text;
  }

  private lineBreak(element: CRunBreak, kind: OutputKind): string {
    // A Markdown heading is a single line, so a break would cut it in two. Breaks other than line
    // breaks leave nothing behind.
    if (this.isHeading || !element.IsLineBreak()) return '';
    return kind === 'html' ? '<br>' : ' \\\n';
  }

  private reference(note: CFootEndnote | null | undefined, kind: OutputKind): string {
    if (!note) return '';
    // The new length is the number of the note: the third reference gives 3.
    const number = this.notes.push(note);
    return kind === 'html' ? `<a href="#note${number}">[${number}]</a>` : `[^${number}]`;
  }

  private picture({ GraphicObj: object }: ParaDrawing, kind: OutputKind): string {
    const id = object instanceof CImageShape ? object.blipFill?.RasterImageId : null;
    // Anything but an image shape with a picture id is left out.
    if (!object || !id) return '';
    const address = this.Config.base64img ? object.getBase64Img() : g_image_loader.getFullImageSrc2(id);
    return kind === 'html' ? `<img src="${escapeHtml(address)}" alt="img">` : `![](${address})`;
  }

  // Tables: Markdown has none that could hold everything

  HandleTable(element: ApiTable, kind: OutputKind): string {
    // Open lists end first, so that the table doesn't land inside one of them.
    return `${this.closeLists(-1)}<table>\n${this.children(element, kind)}</table>\n\n`;
  }

  HandleTableRow(element: ApiTableRow, kind: OutputKind): string {
    const before = element.GetColumnsBefore();
    // Skipped columns become one empty cell, so the others keep their place. With 2 before, it
    // spans 2; with 1 the attribute is left out.
    const gap = before > 0 ? `   <td${attribute('colspan', before, 1)}></td>\n` : '';
    return `  <tr>\n${gap}${this.children(element, kind)}  </tr>\n`;
  }

  HandleTableCell(element: ApiTableCell): string {
    // Kept for tables within cells: after the inner cell, the outer one must still count as a
    // cell.
    const wasInCell = this.isTableCellContent;
    this.isTableCellContent = true;
    // The kind comes from the configuration and not from the caller, so convertType has to agree
    // with the method that was called. Lists end here, before the cell does.
    const content = this.children(element.GetContent(), this.Config.convertType) + this.closeLists(-1);
    this.isTableCellContent = wasInCell;
    const { columns, rows } = element.GetSpan();
    // The empty line after the opening tag lets Markdown inside the cell, such as list items, be
    // read as Markdown again.
    return `   <td${attribute('colspan', columns, 1)}${attribute('rowspan', rows, 1)}>\n\n${content}</td>\n`;
  }
}
