/*
 * Writes the properties of a document section to JSON and reads them back into a section. The word
 * codecs, the lists of sides and margins and the furniture table serve both directions, so a word
 * or key changed there changes what is written as well as what can be read. SerSectionPr gathers
 * its node from smaller writers, and SectionPrFromJSON calls the matching readers, which act on
 * the section they are given. Both call themselves for a tracked change, whose properties form a
 * section of their own. Headers and footers travel as document content.
 */
import {
  c_oKweEndnotePos,
  c_oKweFootnotePos,
  c_oKweLineNumberRestartType,
  c_oKwePageOrientation,
  c_oKweSectionBreakType,
  DocGridKind,
  hdrftr_Footer,
  hdrftr_Header,
  section_borders_DisplayAllPages,
  section_borders_DisplayFirstPage,
  section_borders_DisplayNotFirstPage,
  section_borders_OffsetFromPage,
  section_borders_OffsetFromText,
  section_borders_ZOrderBack,
  section_borders_ZOrderFront,
  section_footnote_RestartContinuous,
  section_footnote_RestartEachPage,
  section_footnote_RestartEachSect,
} from '../../../common/base/codes/binary/documentProperties.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { CHeaderFooter } from '../../../word/headers-footers/CHeaderFooter.ts';
import { numberFormatNames } from '../../../word/numbering/levelJson.ts';
import type { FootnotePr } from '../../../word/sections/FootnotePr.ts';
import {
  SectionDocGrid,
  type SectionLnNumType,
  type SectionPageBorders,
  type SectionPageMargins,
  type SectionPageSize,
} from '../../../word/sections/pageRecords.ts';
import type { SectionColumns } from '../../../word/sections/SectionColumns.ts';
import { SectPr } from '../../../word/sections/SectPr.ts';
import {
  type Codec,
  flag,
  isObject,
  type JsonObject,
  keptRow,
  keptWith,
  listOf,
  node,
  number,
  objectOf,
  rowsOf,
  twips,
  words,
} from '../base/node.ts';
import type { ReaderFromJSON } from '../ReaderFromJSON.ts';
import type { WriterToJSON } from '../WriterToJSON.ts';
import { borderNode } from './looks.ts';
import { reviewInfo } from './reviews.ts';

const numberFormats = words(numberFormatNames);
const restarts = words({
  continuous: section_footnote_RestartContinuous,
  eachPage: section_footnote_RestartEachPage,
  eachSect: section_footnote_RestartEachSect,
});
const footnotePlaces = words({
  beneathText: c_oKweFootnotePos.BeneathText,
  docEnd: c_oKweFootnotePos.DocEnd,
  pgBottom: c_oKweFootnotePos.PageBottom,
  sectEnd: c_oKweFootnotePos.SectEnd,
});
const endnotePlaces = words({ docEnd: c_oKweEndnotePos.DocEnd, sectEnd: c_oKweEndnotePos.SectEnd });
const lineRestarts = words({
  continuous: c_oKweLineNumberRestartType.Continuous,
  newPage: c_oKweLineNumberRestartType.NewPage,
  newSection: c_oKweLineNumberRestartType.NewSection,
});
const displays = words({
  allPages: section_borders_DisplayAllPages,
  firstPage: section_borders_DisplayFirstPage,
  notFirstPage: section_borders_DisplayNotFirstPage,
});
const orientations = words({
  portrait: c_oKwePageOrientation.PagePortrait,
  landscape: c_oKwePageOrientation.PageLandscape,
});
/**
 * The words are what the JSON holds and need not match the names of the codes: nextColumn stands
 * for Column.
 */
const breaks = words({
  continuous: c_oKweSectionBreakType.Continuous,
  nextPage: c_oKweSectionBreakType.NextPage,
  evenPage: c_oKweSectionBreakType.EvenPage,
  oddPage: c_oKweSectionBreakType.OddPage,
  nextColumn: c_oKweSectionBreakType.Column,
});
/**
 * Each name is used three ways: as the property of the borders, in lower case as the JSON key, and
 * as the ending of a setter such as Set_Borders_Left.
 */
const sides = ['Bottom', 'Left', 'Right', 'Top'] as const;
/**
 * PageMarginsFromJSON unpacks its values by position in this list, so a name added or moved here
 * needs the same change there.
 */
const margins = ['Bottom', 'Footer', 'Gutter', 'Header', 'Left', 'Right', 'Top'] as const;

const grid = rowsOf<SectionDocGrid>();
const gridNode = node(
  () => new SectionDocGrid(),
  [
    grid('type', 'Type', words(DocGridKind) as Codec<number>),
    grid('linePitch', 'LinePitch', twips),
    grid('charSpace', 'CharSpace', number),
  ],
);

/** Headers and footers of a section, by their keys: each in its place. */
const furniture = [
  ['headerDefault', true, false, false],
  ['headerFirst', true, true, false],
  ['headerEven', true, false, true],
  ['footerDefault', false, false, false],
  ['footerFirst', false, true, false],
  ['footerEven', false, false, true],
] as const;

/**
 * Footnotes and endnotes differ only in the places they allow, so the caller passes that codec in.
 * The codecs are called with null for the writer, which works only as long as none of them needs
 * one.
 */
const noteNode = (pr: FootnotePr, places: typeof footnotePlaces | typeof endnotePlaces): JsonObject => {
  // An undefined value is passed through without asking the codec, and JSON.stringify then leaves
  // its key out.
  const wordOf = (codec: { write(value: never, writer: null): unknown }, value: number | undefined): unknown =>
    value === undefined ? undefined : codec.write(value as never, null);
  return {
    numFmt: wordOf(numberFormats, pr.NumFormat),
    numRestart: wordOf(restarts, pr.NumRestart),
    numStart: pr.NumStart,
    pos: wordOf(places, pr.Pos),
  };
};

export const sectionWriting = methodsOf<WriterToJSON>()({
  SerSectionPr(section: SectPr): JsonObject {
    const { LnNumType, PageNumType, DocGrid, PrChange } = section;
    const { ChapStyle: chapStyle, ChapSep: chapSep } = PageNumType;
    // flatMap removes one level of arrays, so a part found leaves one pair of key and node, and a
    // part that is absent leaves nothing. The pairs become keys of the section node at the end of
    // the return below.
    const parts = furniture.flatMap(([key, isHeader, isFirst, isEven]) => {
      const part = section.GetHdrFtr(isHeader, isFirst, isEven) as CHeaderFooter | null;
      return part ? [[key, { content: this.SerDocContent(part.Content) }]] : [];
    });
    // Optional parts are spread in only when present, so their keys are missing rather than null.
    // A page number start of 0 is written, while a negative one is left out. In a tracked change
    // the review info stands beside sectPrChange, not inside it, and the reader looks for it
    // there. The header and footer keys are spread last and would replace equal keys from
    // keptWith.
    return {
      type: breaks.write(section.Type, this),
      pgSz: this.SerPageSize(section.PageSize),
      pgMar: this.SerPageMargins(section.PageMargins),
      cols: this.SerSectionColumns(section.Columns),
      pgBorders: this.SerPageBorders(section.Borders),
      footnotePr: this.SerFootnotePr(section.FootnotePr),
      endnotePr: this.SerEndNotePr(section.EndnotePr),
      ...(LnNumType && { lnNumType: this.SerLnNumType(LnNumType) }),
      pgNumType: {
        fmt: numberFormats.write(PageNumType.Format, this),
        ...(PageNumType.Start >= 0 && { start: PageNumType.Start }),
        ...(chapStyle !== undefined && { chapStyle }),
        ...(chapSep !== undefined && { chapSep }),
      },
      ...(DocGrid && { docGrid: gridNode.write(DocGrid, this) }),
      titlePg: section.TitlePage,
      rtlGutter: section.GutterRTL,
      ...(PrChange && {
        sectPrChange: this.SerSectionPr(PrChange),
        reviewInfo: PrChange.ReviewInfo && reviewInfo.write(PrChange.ReviewInfo, this),
      }),
      ...keptWith(section, this),
      ...Object.fromEntries(parts),
    };
  },
  // Widths and gaps are written in twips, the number of columns and the two flags as they are. The
  // list of columns is written even when EqualWidth is set.
  SerSectionColumns({ Cols, EqualWidth, Num, Sep, Space }: SectionColumns): JsonObject {
    return {
      col: Cols.map(({ W, Space: space }) => ({ w: twips.write(W, this), space: twips.write(space, this) })),
      equalWidth: EqualWidth,
      num: Num,
      sep: Sep,
      space: twips.write(Space, this),
    };
  },
  // These two can be arrow functions without a this, because noteNode needs no writer.
  SerFootnotePr: (pr: FootnotePr): JsonObject => noteNode(pr, footnotePlaces),
  SerEndNotePr: (pr: FootnotePr): JsonObject => noteNode(pr, endnotePlaces),
  // CountBy and Start are passed on as they are, even when undefined; distance and restart need
  // the check because they go through codecs.
  SerLnNumType({ CountBy, Distance, Start, Restart }: SectionLnNumType): JsonObject {
    return {
      countBy: CountBy,
      ...(Distance !== undefined && { distance: twips.write(Distance, this) }),
      start: Start,
      ...(Restart !== undefined && { restart: lineRestarts.write(Restart, this) }),
    };
  },
  // The offset and the order each have just two words, so a code other than OffsetFromText is
  // written as page, and one other than ZOrderFront as back.
  SerPageBorders(borders: SectionPageBorders): JsonObject {
    return {
      ...Object.fromEntries(sides.map((side) => [side.toLowerCase(), borderNode.write(borders[side], this)])),
      display: displays.write(borders.Display, this),
      offsetFrom: borders.OffsetFrom === section_borders_OffsetFromText ? 'text' : 'page',
      zOrder: borders.ZOrder === section_borders_ZOrderFront ? 'front' : 'back',
    };
  },
  SerPageMargins(own: SectionPageMargins): JsonObject {
    return Object.fromEntries(margins.map((margin) => [margin.toLowerCase(), twips.write(own[margin], this)]));
  },
  // The key orinet is the one PageSizeFromJSON looks for, so the two have to stay the same or the
  // orientation is lost between writing and reading.
  SerPageSize(size: SectionPageSize): JsonObject {
    const { H, Orient, W } = size;
    return {
      h: twips.write(H, this),
      orinet: orientations.write(Orient, this),
      w: twips.write(W, this),
      ...keptWith(size, this),
    };
  },
});

/** Each fills a section, by its setters. What a node leaves out stays. */
export const sectionReading = methodsOf<ReaderFromJSON>()({
  // The section is changed in place and also returned, which lets the tracked change below be read
  // and assigned in one step. Parts that are not objects are skipped before their readers are
  // called.
  SectionPrFromJSON(json: unknown, section: SectPr): SectPr {
    const given = objectOf(json);
    const type = breaks.read(given['type'], this);
    if (type !== undefined) section.Set_Type(type);
    if (isObject(given['pgSz'])) this.PageSizeFromJSON(given['pgSz'], section);
    if (isObject(given['pgMar'])) this.PageMarginsFromJSON(given['pgMar'], section);
    if (isObject(given['cols'])) this.SectionColumnsFromJSON(given['cols'], section);
    if (isObject(given['pgBorders'])) this.PageBordersFromJSON(given['pgBorders'], section);
    if (isObject(given['footnotePr'])) this.FootnotePrFromJSON(given['footnotePr'], section);
    if (isObject(given['endnotePr'])) this.EndnotePrFromJSON(given['endnotePr'], section);
    if (isObject(given['lnNumType'])) this.LnNumTypeFromJSON(given['lnNumType'], section);
    const { fmt, start, chapStyle, chapSep } = objectOf(given['pgNumType']);
    const format = numberFormats.read(fmt, this);
    if (format !== undefined) section.SetPageNumFormat(format);
    // Unlike the format, these three are handed to their setters even when the node lacks them, so
    // the setters also receive undefined.
    section.SetPageNumStart(number.read(start, this));
    section.SetPageNumChapStyle(number.read(chapStyle, this));
    section.SetPageNumChapSep(number.read(chapSep, this));
    // The setters here run every time; a missing flag hands back the section's present value. The
    // grid has no setter call and is assigned directly.
    section.Set_TitlePage(flag.read(given['titlePg'], this) ?? section.TitlePage);
    section.SetGutterRTL(flag.read(given['rtlGutter'], this) ?? section.GutterRTL);
    section.DocGrid = gridNode.read(given['docGrid'], this) ?? section.DocGrid;
    // The earlier properties are read into a new section, so the one being filled is not touched
    // by them. The review info comes from the outer node, where SerSectionPr puts it.
    if (isObject(given['sectPrChange'])) {
      section.PrChange = this.SectionPrFromJSON(given['sectPrChange'], new SectPr(this.document));
      section.PrChange.ReviewInfo = reviewInfo.read(given['reviewInfo'], this);
    }
    keptRow.read(given['kept'], section, this);
    // A key without an object leaves that header or footer as the section has it. The three flags
    // name the same slot that GetHdrFtr was asked for when writing.
    for (const [key, isHeader, isFirst, isEven] of furniture) {
      if (!isObject(given[key])) continue;
      const part = isHeader ? this.HeaderFromJSON(given[key]) : this.FooterFromJSON(given[key]);
      section.Set_HdrFtr(isHeader, isFirst, isEven, part);
    }
    return section;
  },

  // Columns are set by their position in the list, with 0 for a missing width or gap. A shorter
  // list does not by itself remove columns the section already has.
  SectionColumnsFromJSON(json: unknown, section: SectPr): void {
    const { col, equalWidth, num, sep, space } = objectOf(json);
    for (const [index, one] of listOf(col).entries()) {
      const { w, space: gap } = objectOf(one);
      section.Set_Columns_Col(index, twips.read(w, this) ?? 0, twips.read(gap, this) ?? 0);
    }
    const isEqual = flag.read(equalWidth, this);
    const count = number.read(num, this);
    const hasLine = flag.read(sep, this);
    const between = twips.read(space, this);
    // The checks are against undefined, not for truth, so that equalWidth false or a space of 0
    // still reaches the section.
    if (isEqual !== undefined) section.Set_Columns_EqualWidth(isEqual);
    if (count !== undefined) section.Set_Columns_Num(count);
    if (hasLine !== undefined) section.Set_Columns_Sep(hasLine);
    if (between !== undefined) section.Set_Columns_Space(between);
  },
  // Each setting is applied on its own: a node with only numStart changes the start and leaves
  // format, restart and place alone.
  FootnotePrFromJSON(json: unknown, section: SectPr): void {
    const { numFmt, numRestart, numStart, pos } = objectOf(json);
    const format = numberFormats.read(numFmt, this);
    const restart = restarts.read(numRestart, this);
    const start = number.read(numStart, this);
    const place = footnotePlaces.read(pos, this);
    if (format !== undefined) section.SetFootnoteNumFormat(format);
    if (restart !== undefined) section.SetFootnoteNumRestart(restart);
    if (start !== undefined) section.SetFootnoteNumStart(start);
    if (place !== undefined) section.SetFootnotePos(place);
  },
  // Places come from the endnote list, which knows only docEnd and sectEnd; the footnote words
  // beneathText and pgBottom have no code there.
  EndnotePrFromJSON(json: unknown, section: SectPr): void {
    const { numFmt, numRestart, numStart, pos } = objectOf(json);
    const format = numberFormats.read(numFmt, this);
    const restart = restarts.read(numRestart, this);
    const start = number.read(numStart, this);
    const place = endnotePlaces.read(pos, this);
    if (format !== undefined) section.SetEndnoteNumFormat(format);
    if (restart !== undefined) section.SetEndnoteNumRestart(restart);
    if (start !== undefined) section.SetEndnoteNumStart(start);
    if (place !== undefined) section.SetEndnotePos(place);
  },
  // All four values go into one call, so a missing one arrives as undefined instead of being
  // skipped as in the footnote reader.
  LnNumTypeFromJSON(json: unknown, section: SectPr): void {
    const { countBy, distance, start, restart } = objectOf(json);
    section.SetLineNumbers(
      number.read(countBy, this),
      twips.read(distance, this),
      number.read(start, this),
      lineRestarts.read(restart, this),
    );
  },
  // A side without a border in the node keeps its present one, and so does the display. Offset and
  // order are set every time: if missing or unknown, they become page and back.
  PageBordersFromJSON(json: unknown, section: SectPr): void {
    const given = objectOf(json);
    for (const side of sides) {
      // For Left this reads the key left and calls Set_Borders_Left, so the setters must keep
      // names that end in these words.
      const border = borderNode.read(given[side.toLowerCase()], this);
      if (border) section[`Set_Borders_${side}`](border);
    }
    const display = displays.read(given['display'], this);
    if (display !== undefined) section.Set_Borders_Display(display);
    const isFromText = given['offsetFrom'] === 'text';
    section.SetBordersOffsetFrom(isFromText ? section_borders_OffsetFromText : section_borders_OffsetFromPage);
    section.Set_Borders_ZOrder(given['zOrder'] === 'front' ? section_borders_ZOrderFront : section_borders_ZOrderBack);
  },
  PageMarginsFromJSON(json: unknown, section: SectPr): void {
    // The names on the left follow the alphabetical order of the margins list, while
    // SetPageMargins takes left, top, right, bottom. Those four go in together, undefined where
    // missing; footer, header and gutter are set only if given.
    const [bottom, footer, gutter, header, left, right, top] = margins.map((margin) =>
      twips.read(objectOf(json)[margin.toLowerCase()], this),
    );
    if (footer !== undefined) section.SetPageMarginFooter(footer);
    if (header !== undefined) section.SetPageMarginHeader(header);
    section.SetPageMargins(left, top, right, bottom);
    if (gutter !== undefined) section.SetGutter(gutter);
  },
  PageSizeFromJSON(json: unknown, section: SectPr): SectPr {
    const { h, orinet, w, kept } = objectOf(json);
    // The present size is taken before the setter runs, since both measures are set together. A
    // node with only w therefore changes the width and passes the old H back in.
    const { W, H } = section.PageSize;
    section.SetPageSize(twips.read(w, this) ?? W, twips.read(h, this) ?? H);
    const orientation = orientations.read(orinet, this);
    if (orientation !== undefined) section.SetOrientation(orientation, false);
    // The kept values belong to the page size, not to the section, just as SerPageSize writes them
    // inside its own node.
    keptRow.read(kept, section.PageSize, this);
    return section;
  },

  HeaderFromJSON(json: unknown): CHeaderFooter {
    return this.readHeader(json, hdrftr_Header);
  },
  FooterFromJSON(json: unknown): CHeaderFooter {
    return this.readHeader(json, hdrftr_Footer);
  },
  // Works like fillCell for tables: the content is read with the new header as its parent, then
  // moved over one element at a time. Emptying the header's own content first makes the positions
  // from 0 fit and leaves just what was read. The type passed in is all that sets a footer apart
  // from a header.
  readHeader(json: unknown, type: number): CHeaderFooter {
    const { document } = this;
    const header = new CHeaderFooter(document.HdrFtr, document, document.DrawingDocument, type);
    const content = this.DocContentFromJSON(objectOf(json)['content'], header);
    const { Content: own } = header;
    own.Internal_Content_RemoveAll();
    for (const [index, element] of content.Content.entries()) own.Internal_Content_Add(index, element, false);
    return header;
  },
});
