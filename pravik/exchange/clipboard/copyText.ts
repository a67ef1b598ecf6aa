/*
 * Writes the blocks of a document or slide as a tree of `CopyElement`. `TextCopier` goes from
 * blocks to paragraphs, from these to their items and runs, and opens elements for a run only once
 * it has something to show. On the way it keeps the open lists, the field it is in, the last
 * element written and whether a blank came last, so the order of calls is the order of the text.
 * Numbers become items of HTML lists where HTML would show the same label, and text elsewhere.
 * References to notes are gathered while text is written, so `copyNotes` has to come after it.
 */
import {
  fldchartype_Begin,
  fldchartype_End,
  fldchartype_Separate,
} from '../../common/base/codes/binary/documentBinary.ts';
import {
  c_oKweNumberingFormat as formats,
  c_oKweNumberingSuff as suffixes,
} from '../../common/base/codes/numberingFormats.ts';
import {
  para_Drawing,
  para_EndnoteReference,
  para_FieldChar,
  para_FootnoteReference,
  para_Hyperlink,
  para_InstrText,
  para_Kept,
  para_Math,
  para_NewLine,
} from '../../common/base/codes/paraItems.ts';
import {
  align_Center,
  align_Justify,
  align_Right,
  highlight_None,
  linerule_Auto,
  reviewtype_Remove,
  vertalign_SubScript,
  vertalign_SuperScript,
} from '../../common/base/codes/textFormatting.ts';
import { g_dKoef_mm_to_pt } from '../../common/base/units.ts';
import { getAdaptedNumberingFormat, getLvlTextOfScheme } from '../../common/formatting/paragraph/autoNumbering.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { pictureOf } from '../../common/interaction/commands/pictureCommands.ts';
import type { CBlockLevelSdt } from '../../word/controls/CBlockLevelSdt.ts';
import type { CDocument } from '../../word/document/CDocument.ts';
import type { BlockElement } from '../../word/document/documentServices.ts';
import type { ParaDrawing } from '../../word/drawing/ParaDrawing.ts';
import type { ParaFieldChar } from '../../word/fields/ParaFieldChar.ts';
import type { ParaHyperlink } from '../../word/fields/ParaHyperlink.ts';
import { SeenFields } from '../../word/fields/SeenFields.ts';
import type { ParaMath } from '../../word/math/ParaMath.ts';
import type { CFootEndnote } from '../../word/notes/CFootEndnote.ts';
import { IntToNumberFormat } from '../../word/numbering/formats/IntToNumberFormat.ts';
import type { CParagraphContentBase } from '../../word/paragraph/items/CParagraphContentBase.ts';
import { endOfJoined, isBlockToGo, withJoined } from '../../word/paragraph/joinedParagraphs.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { CRunBreak } from '../../word/run/elements/CRunBreak.ts';
import type { CRunKept } from '../../word/run/elements/CRunKept.ts';
import type { CRunFootnoteReference } from '../../word/run/elements/noteReferences.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import type { CTable } from '../../word/table/CTable.ts';
import { CopyElement } from './CopyElement.ts';
import { copyTable } from './copyTable.ts';
import { copyEquation } from './html/htmlMath.ts';
import { _BordersToStyle, RGBToCSS, type ThemeColors } from './html/styleText.ts';
import { styleOfSign } from './listSigns.ts';
import { pictureElement } from './pictures/pictureElement.ts';

/** The HTML that other applications take. */

const points = (millimetres: number | undefined): string =>
  `${Math.round((millimetres ?? 0) * g_dKoef_mm_to_pt * 100) / 100}pt`;

/**
 * Other alignments, and none at all, find no entry and write no `text-align`.
 */
const alignments: Readonly<Record<number, string | undefined>> = {
  [align_Center]: 'center',
  [align_Right]: 'right',
  [align_Justify]: 'justify',
};

/** The kinds of numbered lists that HTML knows. */
export const listTypes: Readonly<Record<number, string | undefined>> = {
  [formats.Decimal]: 'decimal',
  [formats.LowerRoman]: 'lower-roman',
  [formats.UpperRoman]: 'upper-roman',
  [formats.LowerLetter]: 'lower-alpha',
  [formats.UpperLetter]: 'upper-alpha',
};

/** What stands before an item of a numbered list. */
interface ItemLabel {
  text: string;
  /** The same with `%1` and so on in the places of numbers. */
  pattern: string;
  /**
   * Tells lists apart: the id of the numbering in documents, the start value in slides.
   */
  list: string;
  level: number;
  format: number;
  number: number;
  suffix: number;
}

/** The label of an item; null for a paragraph without one, and for the signs of slides. */
export function labelOf(paragraph: Paragraph, { NumPr }: CParaPr, { Numbering }: CDocument): ItemLabel | null {
  // Without counters there is no number to show; signs of slides end here, too.
  const counters = paragraph.HaveNumbering() ? paragraph.getNumberingCounters() : null;
  if (!counters) return null;
  // The last counter is that of the item's own level: with 2 and 1 for an item "2.1.", `number` is
  // 1.
  const number = counters.at(-1)!;
  if (!paragraph.bFromDocument) {
    const { Bullet, Level: level } = paragraph.PresentationPr;
    const type = Bullet!.Get_Type();
    const [pattern, format] = [getLvlTextOfScheme(type, level), getAdaptedNumberingFormat(type)];
    const list = `numbers ${Bullet!.Get_StartAt()}`;
    return { text: Bullet!.GetDrawingText(number), pattern, list, level, format, number, suffix: suffixes.Tab };
  }
  const { NumId: list, Lvl: level = 0 } = NumPr!;
  const num = Numbering.GetNum(list!);
  const definition = num?.GetLvl(level);
  if (!definition) return null;
  const text = num!.GetText(level, counters, false, paragraph.GetNumberingTextPr().Lang);
  // A part is either fixed text or the level, counted from 0, whose number goes there: 0, ".", 1,
  // "." give "%1.%2.".
  const parts = definition.LvlText.map(({ Value }) => (typeof Value === 'string' ? Value : `%${Value + 1}`));
  const pattern = parts.join('');
  return { text, pattern, list: list!, level, format: definition.Format, number, suffix: definition.GetSuff() };
}

/** Behind z, letters of documents are doubled, and those of HTML begin with aa, ab. */
const lettersAlike = 27;

/** Whether lists of HTML have such labels. */
export const isLabelOfHtml = ({ text, format, number }: ItemLabel): boolean =>
  text === `${IntToNumberFormat(number, format)}.` &&
  (number <= lettersAlike || !listTypes[format]?.endsWith('alpha')) &&
  format in listTypes;

/**
 * HTML does not fold these blanks into one, so four of them keep a tab visible where its style is
 * not understood.
 */
const noBreakSpace = '\u00a0';
const tabText = noBreakSpace.repeat(4);
const addTab = (into: CopyElement): void => {
  into.addChild(new CopyElement('span', { style: 'mso-tab-count:1' })).addChild(tabText);
};

/**
 * Where a paragraph belongs among lists: `itemOf` compares these values with the open lists to see
 * whether one of them can go on.
 */
interface ListPlace {
  list: string;
  level: number;
  tag: 'ul' | 'ol';
  type: string;
  start: number;
  isRtl: boolean;
}

/**
 * One entry in the stack of open lists. `item` is the latest `li`, in which deeper lists are put;
 * it is null until the list has one.
 */
interface OpenList extends ListPlace {
  element: CopyElement;
  item: CopyElement | null;
  /** It has no item of its own, and only holds the list of a deeper level. */
  isHolder: boolean;
}

/** The large letters with which the text of the next paragraph begins. */
const dropCapIn = (block?: BlockElement, next?: BlockElement): Paragraph | undefined =>
  block?.IsParagraph() && next?.IsParagraph() && (block as Paragraph).Get_FramePr()?.DropCap
    ? (block as Paragraph)
    : undefined;

/** Tracked changes have removed it, or its end: then its text stands in a paragraph below. */
const isGone = (block: BlockElement): boolean =>
  isBlockToGo(block) || (block.IsParagraph() && endOfJoined(block as Paragraph) !== block);

/** Writes text as HTML, into an element. */
export class TextCopier {
  /** The notes whose references were written. */
  readonly aFootnoteReference: CFootEndnote[] = [];
  /** How many items each level of a list has had so far. */
  private lists: OpenList[] = [];
  /** The instruction of the field that has begun; the link that its result stands in. */
  private instructionHyperlinkStart: string | null = null;
  /**
   * Set from the middle of a link field to its end. Meanwhile `runElement` wraps what it writes in
   * an `a`.
   */
  private fieldLink: string | null = null;
  private fields = new SeenFields();
  /** Where the last text went, and its look: text of the same look goes on there. */
  private last: { into: CopyElement; look: string; element: CopyElement; outer: CopyElement } | null = null;
  /** HTML shows one blank for many, and none at the start of a line. */
  private isBehindBlank = true;

  constructor(
    private readonly document: CDocument,
    /** Words out of a line: where they go, they are to make no heading and no item of a list. */
    private readonly areWords = false,
  ) {}

  private get colors(): ThemeColors {
    return { theme: this.document.Get_Theme(), colorMap: this.document.Get_ColorMap() };
  }

  /**
   * Lists that are open outside are set aside and put back at the end, so that the text of a cell
   * or a note neither goes on with them nor closes them. Drop caps are passed over, as the
   * paragraph behind them writes them.
   */
  copyBlocks(blocks: readonly BlockElement[], into: CopyElement): void {
    const { lists } = this;
    this.lists = [];
    for (const [index, block] of blocks.entries()) {
      if (block.isHidden() || isGone(block) || dropCapIn(block, blocks[index + 1])) continue;
      if (block.IsParagraph()) this.CopyParagraph(block as Paragraph, into, dropCapIn(blocks[index - 1], block));
      else {
        // A table or a block of content ends the open lists. If the numbers go on behind it at 3,
        // a new `ol` opens there with `start` 3.
        this.lists = [];
        if (block.IsTable()) copyTable(block as CTable, into, this.colors, (cell, to) => this.copyBlocks(cell, to));
        else if (block.IsBlockLevelSdt()) this.copyBlocks((block as CBlockLevelSdt).Content.Content, into);
      }
    }
    this.lists = lists;
  }

  // Paragraphs

  CopyParagraph(paragraph: Paragraph, into: CopyElement, dropCap?: Paragraph): void {
    const { ParaPr } = paragraph.Get_CompiledPr2(false);
    // Neighbours in HTML share their spaces by themselves.
    const before = ParaPr.Spacing.Before && paragraph.ownSpacing(false);
    // 0 stands for no heading. A heading gets no place in a list, and its number is written as
    // text.
    const heading = this.areWords ? 0 : this.headingOf(paragraph);
    const place = heading || this.areWords ? null : this.placeInList(paragraph, ParaPr);
    const holder = place ? this.itemOf(place, into) : into;
    // A paragraph outside of lists closes them all; an item that follows opens a new list below it
    // instead of landing above it.
    if (!place) this.lists = [];
    const element = holder.addChild(
      new CopyElement(heading ? `h${heading}` : 'p', { style: this.paragraphStyle(ParaPr, before, place !== null) }),
    );
    // A blank at the very start has to be one that HTML shows, so each paragraph begins as if
    // behind a blank.
    this.isBehindBlank = true;
    this.fields = new SeenFields();
    if (dropCap) this.copyItems(dropCap.Content, element.addChild(new CopyElement('span', { style: 'float:left' })));
    const label = place || this.areWords ? null : labelOf(paragraph, ParaPr, this.document);
    if (label?.text) this.copyLabel(label, paragraph, element, heading > 0);
    // The text of paragraphs joined to this one by a removed paragraph end goes into the same
    // element; `copyBlocks` leaves those paragraphs out by themselves.
    for (const { Content } of withJoined(paragraph)) this.copyItems(Content, element);
    // An empty paragraph has no height in HTML unless something stands in it, and then that of its mark.
    if (element.aChildren.length > 0) return;
    // The blank put in takes the look of the paragraph's end, so the empty line is as high as its
    // font makes it.
    const look = paragraph.GetParaEndRun()?.Get_CompiledPr(false);
    element.addChild(new CopyElement('span', { style: look && this.runStyle(look) })).addChild(noBreakSpace);
  }

  private headingOf(paragraph: Paragraph): number {
    // Levels count from 0, and -1 means none: level 0 becomes `h1`, and from level 5 on all become
    // `h6`, the last that HTML has. Paragraphs of slides are never headings.
    const level = this.document.Styles?.GetHeadingLevelById(paragraph.Pr.PStyle) ?? -1;
    return paragraph.bFromDocument && level >= 0 ? Math.min(level + 1, 6) : 0;
  }

  /** Headings are no items of lists in HTML, and not all labels are those of its lists: they are text there. */
  private copyLabel(label: ItemLabel, paragraph: Paragraph, into: CopyElement, isHeading: boolean): void {
    const { text, pattern, level, format, number, suffix } = label;
    // Documents have a look of their own for numbers; in slides the number looks like the first
    // text.
    const look = paragraph.bFromDocument ? paragraph.GetNumberingTextPr() : paragraph.Get_FirstTextPr2();
    if (isHeading) {
      this.runElement(look, into).addChild(`${text} `);
      return;
    }
    // With the pattern at the end, blanks in it can't shift the three numbers before it.
    const description = [level, format, number, pattern].join(' ');
    const holder = into.addChild(new CopyElement('span', { 'data-item-label': description }));
    // As the label stands in a holder of its own, `runElement` finds another parent for the first
    // run and opens new elements: text of the same look does not slip into the label.
    const element = this.runElement(look, holder);
    element.addChild(suffix === suffixes.Space ? `${text} ` : text);
    if (suffix === suffixes.Tab) addTab(element);
  }

  private paragraphStyle(paraPr: CParaPr, before: number | undefined, isInList: boolean): string {
    const { Spacing, Ind, Jc, Shd, Brd, PageBreakBefore, Bidi } = paraPr;
    // Both margins are written even at 0pt, because a `p` or heading without them gets the
    // browser's own.
    const style = [`margin-top:${points(before)}`, `margin-bottom:${points(Spacing.After)}`];
    // The left indent is where lines begin.
    const [start, end] = Bidi ? ['right', 'left'] : ['left', 'right'];
    // `ul` and `ol` indent their items themselves; the paragraph's indent would come on top of
    // that.
    if (!isInList) {
      if (Ind.Left) style.push(`margin-${start}:${points(Ind.Left)}`);
      if (Ind.FirstLine) style.push(`text-indent:${points(Ind.FirstLine)}`);
    }
    if (Ind.Right) style.push(`margin-${end}:${points(Ind.Right)}`);
    const alignment = alignments[Jc ?? -1];
    if (alignment) style.push(`text-align:${alignment}`);
    if (Spacing.Line) {
      // A factor becomes a percentage, 1.15 being 115%; other rules give a height in millimetres,
      // where 12.7 becomes 36pt.
      const isFactor = Spacing.LineRule === linerule_Auto || Spacing.LineRule === undefined;
      style.push(`line-height:${isFactor ? `${Math.round(Spacing.Line * 100)}%` : points(Spacing.Line)}`);
    }
    const shade = Shd?.GetSimpleColor(this.colors.theme, this.colors.colorMap);
    if (shade && !shade.Auto) style.push(`background-color:${RGBToCSS(shade)}`);
    if (PageBreakBefore) style.push('page-break-before:always');
    if (Bidi) style.push('direction:rtl');
    // Comparing with `false` leaves out sides that are not set as well as those set to none.
    const borders = (['Left', 'Top', 'Right', 'Bottom'] as const).filter((side) => Brd[side]?.IsNone() === false);
    const own = Object.fromEntries(borders.map((side) => [side, Brd[side]]));
    return `${style.join(';')};${_BordersToStyle(own)}`;
  }

  // Lists

  /** None for an item whose label lists of HTML can't show. */
  private placeInList(paragraph: Paragraph, paraPr: CParaPr): ListPlace | null {
    if (!paragraph.HaveNumbering()) return null;
    const { NumPr, Bidi: isRtl = false } = paraPr;
    const sign = this.signBefore(paragraph, NumPr);
    // Signs come first, since they need no number. The sign's style is the `type` of the list, so
    // items with different signs end up in different lists.
    if (sign) {
      const level = NumPr?.Lvl ?? paragraph.PresentationPr.Level;
      return { list: NumPr?.NumId ?? 'bullets', level, tag: 'ul', type: sign, start: 1, isRtl };
    }
    const label = labelOf(paragraph, paraPr, this.document);
    // "3." in decimal passes. "3)" or "2.1." does not, as HTML would show "3." and "1."; null then
    // makes `CopyParagraph` write the label as text.
    if (!label || !isLabelOfHtml(label)) return null;
    const { list, level, format, number } = label;
    return { list, level, tag: 'ol', type: listTypes[format]!, start: number, isRtl };
  }

  /** The style of lists with the sign that stands before a paragraph; none for a number. */
  private signBefore(paragraph: Paragraph, numPr?: NumPr): string | null {
    // Null for a numbered paragraph sends `placeInList` on to `labelOf`.
    if (!paragraph.bFromDocument) {
      const { Bullet } = paragraph.PresentationPr;
      return Bullet!.IsNumbered() ? null : styleOfSign(Bullet!.m_sChar ?? '', Bullet!.m_sFont);
    }
    const level = paragraph.getNumberingLevel(numPr);
    if (level?.Format !== formats.Bullet) return null;
    const sign = level.IsImageBullet() ? '' : level.LvlText.map(({ Value }) => Value).join('');
    return styleOfSign(sign, level.TextPr.RFonts.Ascii?.Name);
  }

  /** The item of the list that a paragraph stands in; lists stand in the items of those above them. */
  private itemOf(place: ListPlace, into: CopyElement): CopyElement {
    // `lists` is a stack with the innermost list last. Lists are closed until one is left that is
    // less deep and runs in the same direction, or that is the very list of this item.
    while (this.lists.length) {
      const open = this.lists.at(-1)!;
      if (open.level < place.level && open.isRtl === place.isRtl) break;
      const isSame = (['tag', 'list', 'type', 'isRtl'] as const).every((name) => open[name] === place[name]);
      // A holder can't go on as a real list, as its marker and start came from a deeper item.
      // After levels 0 and 2, an item of level 1 closes both the deep list and its holder, and
      // opens a new list in the item of level 0.
      if (open.level === place.level && isSame && !open.isHolder) break;
      this.lists.pop();
    }
    // Opens one list for each level still lacking, from 0 if none is open. When the item's own
    // list is open already, nothing happens here, and its `start` stays that of its first item.
    for (let level = (this.lists.at(-1)?.level ?? -1) + 1; level <= place.level; level++) {
      const parent = this.lists.at(-1);
      // A list may only stand in an item, so a holder gets one without a marker.
      if (parent) parent.item ??= parent.element.addChild(new CopyElement('li', { style: 'list-style-type:none' }));
      const element = new CopyElement(place.tag, {
        // Its paragraphs have spaces of their own.
        style: `margin-top:0;margin-bottom:0;list-style-type:${place.type}`,
        start: place.tag === 'ol' && place.start !== 1 ? String(place.start) : undefined,
        dir: place.isRtl ? 'rtl' : undefined,
      });
      (parent?.item ?? into).addChild(element);
      this.lists.push({ ...place, level, element, item: null, isHolder: level < place.level });
    }
    const open = this.lists.at(-1)!;
    // Each paragraph in a list gets an `li` of its own, which later deeper items then use as their
    // parent.
    open.item = open.element.addChild(new CopyElement('li'));
    return open.item;
  }

  // Text

  private copyItems(items: readonly CParagraphContentBase[], into: CopyElement): void {
    // Runs, links and equations have their own ways. Anything else with content is walked through
    // without an element, so its text is kept and its kind is lost; what has no content may still
    // give a text.
    for (const item of items) {
      if (item.IsRun()) this.CopyRun(item as ParaRun, into);
      else if (item.Type === para_Hyperlink) {
        const link = item as ParaHyperlink;
        const element = into.addChild(new CopyElement('a', { href: link.url, title: link.ToolTip }));
        this.copyItems(link.Content, element);
      } else if (item.Type === para_Math) {
        copyEquation(item as ParaMath, into);
        // An equation is something to see, so one blank behind it shows as it is.
        this.isBehindBlank = false;
      } else if ('Content' in item && Array.isArray(item.Content))
        this.copyItems(item.Content as CParagraphContentBase[], into);
      else if ('GetText' in item && typeof item.GetText === 'function') {
        const text: unknown = item.GetText();
        if (typeof text === 'string' && text) into.addChild(text);
      }
    }
  }

  /**
   * Text is gathered and written in one piece when something else comes or the run ends. A removed
   * run is skipped as a whole, the codes of fields in it included.
   */
  CopyRun(run: ParaRun, into: CopyElement): void {
    if (run.GetReviewType() === reviewtype_Remove) return;
    // Other programs would show what is hidden here. The codes of fields often are.
    const isHidden = run.isHidden();
    let text = '';
    let holder: CopyElement | null = null;
    // The element is made at the first use. A run that shows nothing leaves no trace, which lets
    // `CopyParagraph` tell an empty paragraph by its lack of children.
    const place = (): CopyElement => {
      holder ??= this.runElement(run.Get_CompiledPr(false), into);
      return holder;
    };
    const flush = (): void => {
      if (text) place().addChild(text);
      text = '';
    };
    for (const element of run.Content) {
      // Codes are followed even while a field hides its text or the run is hidden; otherwise the
      // end of the field would go unnoticed, and the text behind it would be lost.
      const isCode = element.Type === para_FieldChar || element.Type === para_InstrText;
      if (!isCode && this.fields.hidesText()) continue;
      if (isHidden) {
        if (isCode) this.followField(element);
      } else if (element.IsText() || element.IsSpace()) {
        const isBlank = element.IsSpace();
        // Of three blanks in a row the first stays a plain one and the other two become no-break
        // spaces. At the start of a paragraph the first is one as well.
        text += isBlank && this.isBehindBlank ? noBreakSpace : String.fromCodePoint(element.GetCodePoint());
        this.isBehindBlank = isBlank;
      } else if (element.Type === para_Kept) {
        text += (element as CRunKept).GetText();
        this.isBehindBlank = false;
      } else if (element.IsTab()) {
        // What was gathered has to be written first, or the tab would land before it.
        flush();
        addTab(place());
      } else if (isCode) {
        flush();
        // A code may begin or end a link. The text behind it therefore asks `runElement` for a
        // place again instead of going on in the old one.
        holder = null;
        text = this.followField(element);
      } else {
        flush();
        this.copyElement(element, place);
      }
    }
    flush();
  }

  private copyElement(element: CRunElementBase, place: () => CopyElement): void {
    if (element.Type === para_NewLine) {
      // Any break that is not one of lines is written as a page break.
      const isPage = !(element as CRunBreak).IsLineBreak();
      place().addChild(new CopyElement('br', isPage ? { clear: 'all', style: 'page-break-before:always' } : {}));
    } else if (element.Type === para_Drawing) {
      const picture = drawingElement(element as ParaDrawing);
      if (picture) place().addChild(picture);
    } else if (element.Type === para_FootnoteReference || element.Type === para_EndnoteReference) {
      const { Footnote: note } = element as CRunFootnoteReference;
      if (!note) return;
      // `push` answers the new length, so the first note is 1, and `copyNotes` finds it at index
      // 0. Footnotes and endnotes share this count, whatever their numbers in the document are.
      const number = this.aFootnoteReference.push(note);
      place()
        .addChild(new CopyElement('a', { href: `#_ftn${number}`, name: `_ftnref${number}` }))
        .addChild(new CopyElement('sup'))
        .addChild(`[${number}]`);
    }
  }

  /** What a field shows is text; that of a link leads somewhere. The answer is what it shows itself. */
  private followField(element: CRunElementBase): string {
    // A field runs through begin, instruction, separator, result and end. The instruction arrives
    // one character at a time and is gathered only between begin and separator, where `code` is
    // not null.
    const { instructionHyperlinkStart: code } = this;
    if (element.Type === para_InstrText) {
      if (code !== null)
        this.instructionHyperlinkStart =
          code + String.fromCodePoint((element as CRunElementBase & { Value: number }).Value);
      return '';
    }
    const { CharType } = element as ParaFieldChar;
    // `fields` has to see every code that comes by, because `CopyRun` asks it whether text is
    // hidden.
    const text = this.fields.pass(element as ParaFieldChar);
    if (CharType === fldchartype_Begin) this.instructionHyperlinkStart = '';
    else if (CharType === fldchartype_Separate) {
      // The address must follow the word directly: `HYPERLINK "page" \o "tip"` gives page, while
      // `HYPERLINK \l "place"` gives no link and its result stays plain text.
      this.fieldLink = /^\s*HYPERLINK\s+"([^"]+)"/i.exec(code ?? '')?.[1] ?? null;
      this.instructionHyperlinkStart = null;
    } else if (CharType === fldchartype_End) {
      this.fieldLink = null;
      this.instructionHyperlinkStart = null;
    }
    return text ?? '';
  }

  /** The elements that give a run its look, from the outermost in; answers the innermost. */
  private runElement(textPr: CTextPr, into: CopyElement): CopyElement {
    const style = this.runStyle(textPr);
    const tags = [
      textPr.Bold && 'b',
      textPr.Italic && 'i',
      textPr.Underline && 'u',
      (textPr.Strikeout || textPr.DStrikeout) && 's',
      textPr.VertAlign === vertalign_SuperScript && 'sup',
      textPr.VertAlign === vertalign_SubScript && 'sub',
    ];
    // The link is part of the look, so text in a link and equal text behind it are kept apart.
    const look = [style, this.fieldLink, ...tags].join();
    const { last } = this;
    // The old element is used again only while it is still the last thing in its parent. If an
    // equation came in between, text added there would move in front of it.
    if (last?.into === into && last.look === look && into.aChildren.at(-1) === last.outer) return last.element;
    let holder = into;
    if (this.fieldLink) holder = holder.addChild(new CopyElement('a', { href: this.fieldLink }));
    if (style) holder = holder.addChild(new CopyElement('span', { style }));
    for (const tag of tags) if (tag) holder = holder.addChild(new CopyElement(tag));
    const outer = into.aChildren.at(-1);
    // Text without any look goes right into the parent, so there is no element to remember.
    if (holder !== into && outer instanceof CopyElement) this.last = { into, look, element: holder, outer };
    return holder;
  }

  private runStyle(textPr: CTextPr): string {
    const { RFonts, FontSize, Color, Unifill, HighLight, HighlightColor, Shd, Caps, SmallCaps, Spacing } = textPr;
    const { theme, colorMap } = this.colors;
    const style: string[] = [];
    const font = RFonts.Ascii?.Name;
    // Characters that would end the quoted name or the style around it are taken out of the font's
    // name.
    if (font) style.push(`font-family:'${font.replace(/['"\\<>;]/g, '')}'`);
    if (FontSize) style.push(`font-size:${FontSize}pt`);
    // The fill wins over the plain colour. An automatic colour writes nothing and leaves the
    // choice to the page that takes the text.
    if (Unifill?.fill) style.push(`color:${RGBToCSS(null, Unifill, this.colors)}`);
    else if (Color && !Color.Auto) style.push(`color:${RGBToCSS(Color)}`);
    const shade = Shd?.GetSimpleColor(theme, colorMap);
    // Only one background is written: the highlight by preference, then the other highlight
    // colour, then the shade.
    if (HighLight && HighLight !== highlight_None) style.push(`background:${RGBToCSS(HighLight)}`);
    else if (HighlightColor) {
      const { R: r, G: g, B: b } = HighlightColor.RGBA;
      style.push(`background:${RGBToCSS({ r, g, b })}`);
    } else if (shade && !shade.Auto) style.push(`background:${RGBToCSS(shade)}`);
    if (Caps) style.push('text-transform:uppercase');
    if (SmallCaps) style.push('font-variant:small-caps');
    if (Spacing) style.push(`letter-spacing:${points(Spacing)}`);
    return style.join(';');
  }

  /** The notes that were referred to stand below the text. */
  copyNotes(into: CopyElement): void {
    // The length is read anew each round: a note whose text refers to another note adds that one
    // to the array, and it is written in turn.
    for (let index = 0; index < this.aFootnoteReference.length; index++) {
      const list = into.addChild(new CopyElement('div', { id: `ftn${index + 1}`, style: 'mso-element:footnote' }));
      // The `href` and `name` here are those of the reference in the text the other way round, so
      // each leads to the other.
      const mark = new CopyElement('a', { href: `#_ftnref${index + 1}`, name: `_ftn${index + 1}` });
      mark.addChild(new CopyElement('sup')).addChild(`[${index + 1}]`);
      this.copyBlocks(this.aFootnoteReference[index]!.Content, list);
      const first = list.aChildren[0];
      // The mark goes into the note's first element, to stand in the same line as its text. A note
      // that wrote nothing gets none.
      if (first instanceof CopyElement) first.aChildren.unshift(mark);
    }
  }
}

/** A picture of whatever the drawing shows. */
export function drawingElement(drawing: ParaDrawing): CopyElement | null {
  // Null for a drawing without an object or without a source for its picture; `copyElement` then
  // writes nothing for it.
  const picture = drawing.GraphicObj && pictureOf(drawing.GraphicObj);
  return picture?.src ? pictureElement(picture, { alt: drawing.docPr.descr ?? undefined }) : null;
}
