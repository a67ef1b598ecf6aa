/*
 * Translates the properties of a section between XML and binary: page size, margins, borders,
 * columns, numbering, notes, headers and footers. Most of it is declared as lists of fields that
 * work in both directions. Two fields are written by hand: references turns headers and footers
 * into numbers that the document's encoder and decoder resolve, and settings packs three separate
 * elements into one group. Both depend on state of the whole document, so they need the document's
 * own encoder and decoder. The formatting fields are used twice, for the section as it is and for
 * its state before a tracked change.
 */
import { c_oSerRevision, c_oSerNotes as N } from '#pravik/common/base/codes/binary/documentBinary.ts';
import {
  c_oSerProp_Columns as C,
  ChapterSeparator,
  c_oKweEndnotePos,
  c_oKweFootnotePos,
  c_oKweLineNumberRestartType,
  c_oKwePageOrientation,
  c_oSerPaperSource,
  c_oSerProp_secPrSettingsType,
  DocGridKind,
  ESectionMark,
  c_oSerDocGrid as Grid,
  c_oSerProp_secPrLineNumType as L,
  c_oSer_pgMarType as Margin,
  c_oSerPageBorders as P,
  c_oSerProp_secPrPageNumType as Page,
  c_oSer_pgSzType as Size,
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
  c_oSerProp_secPrType as T,
} from '#pravik/common/base/codes/binary/documentProperties.ts';
import {
  vertalignjc_Both,
  vertalignjc_Bottom,
  vertalignjc_Center,
  vertalignjc_Top,
} from '#pravik/common/base/codes/textFormatting.ts';
import { closeItem, items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, type Field, group, keptPlaces, List, placeOf, value } from '../../binary/List.ts';
import { choice, long, onOff, points, type Scalar, twips } from '../../xml/scalars.ts';
import { XmlElement } from '../../xml/XmlElement.ts';
import type { DocumentDecoder, DocumentEncoder } from '../state.ts';
import { borderKind, color } from './colors.ts';
import { numberFormat, numberFormats } from './numberFormats.ts';
import { revision } from './revisions.ts';

export const verticalAlignments = choice({
  top: vertalignjc_Top,
  center: vertalignjc_Center,
  both: vertalignjc_Both,
  bottom: vertalignjc_Bottom,
});

const restarts = choice({
  continuous: section_footnote_RestartContinuous,
  eachSect: section_footnote_RestartEachSect,
  eachPage: section_footnote_RestartEachPage,
});
const footnotePlaces = choice({
  pageBottom: c_oKweFootnotePos.PageBottom,
  beneathText: c_oKweFootnotePos.BeneathText,
  sectEnd: c_oKweFootnotePos.SectEnd,
  docEnd: c_oKweFootnotePos.DocEnd,
});
const endnotePlaces = choice({ sectEnd: c_oKweEndnotePos.SectEnd, docEnd: c_oKweEndnotePos.DocEnd });

/**
 * Footnotes and endnotes differ in the item that holds their position and in the positions
 * allowed; the format, start and restart share the same codes. The results are also used for the
 * notes of the document settings, so a change here reaches both places.
 */
const noteFields = (place: number, places: Scalar): Field[] => [
  value('w:pos', place, places),
  group('w:numFmt', N.PrFmt, numberFormat),
  value('w:numStart', N.PrStart, long),
  value('w:numRestart', N.PrRestart, restarts),
];

export const footnoteFields = noteFields(N.PrFntPos, footnotePlaces);
export const endnoteFields = noteFields(N.PrEndPos, endnotePlaces);

const pageSize = new List(properties, [
  attribute('w:w', Size.WTwips, twips),
  attribute('w:h', Size.HTwips, twips),
  attribute(
    'w:orient',
    Size.Orientation,
    choice({ portrait: c_oKwePageOrientation.PagePortrait, landscape: c_oKwePageOrientation.PageLandscape }),
  ),
  attribute('w:code', Size.Code, long),
]);

/**
 * The side margins go by either of two names in XML, left or start and right or end, and both
 * names map to the same item.
 */
const pageMargins = new List(properties, [
  attribute('w:top', Margin.TopTwips, twips),
  attribute(['w:right', 'w:end'], Margin.RightTwips, twips),
  attribute('w:bottom', Margin.BottomTwips, twips),
  attribute(['w:left', 'w:start'], Margin.LeftTwips, twips),
  attribute('w:header', Margin.HeaderTwips, twips),
  attribute('w:footer', Margin.FooterTwips, twips),
  attribute('w:gutter', Margin.GutterTwips, twips),
]);

/**
 * Reduces a border kind to whether there is a line. A double border is encoded as 1 and would come
 * back as single, while none and nil both become -1 and come back as none. The second w:val field
 * of a page border carries the kind that this loses.
 */
const isLine: Scalar<number> = {
  width: 'long',
  encode: (word) => (word === 'none' || word === 'nil' ? -1 : 1),
  decode: (kind) => (kind > 0 ? 'single' : 'none'),
};

// The exact kind is written behind the plain one, which it replaces when a file is written.
const pageBorder = new List(properties, [
  attribute('w:val', P.Val, isLine),
  attribute('w:val', P.ValueType, borderKind),
  color(P.Color, P.ColorTheme),
  attribute('w:sz', P.Sz, long),
  attribute('w:space', P.Space, points),
  attribute('w:shadow', P.Shadow, onOff),
  attribute('w:frame', P.Frame, onOff),
]);

/**
 * The outer list is framed as items, but each side inside it is framed as properties. Reader and
 * writer get the framing from the same list, so it has to be changed for both at once.
 */
const pageBorders = new List(items, [
  attribute('w:zOrder', P.ZOrder, choice({ front: section_borders_ZOrderFront, back: section_borders_ZOrderBack })),
  attribute(
    'w:display',
    P.Display,
    choice({
      allPages: section_borders_DisplayAllPages,
      firstPage: section_borders_DisplayFirstPage,
      notFirstPage: section_borders_DisplayNotFirstPage,
    }),
  ),
  attribute(
    'w:offsetFrom',
    P.OffsetFrom,
    choice({ page: section_borders_OffsetFromPage, text: section_borders_OffsetFromText }),
  ),
  group('w:top', P.Top, pageBorder),
  group('w:left', P.Left, pageBorder),
  group('w:bottom', P.Bottom, pageBorder),
  group('w:right', P.Right, pageBorder),
]);

const lineNumbers = new List(items, [
  attribute('w:countBy', L.CountBy, long),
  attribute('w:start', L.Start, long),
  attribute('w:distance', L.Distance, twips),
  attribute(
    'w:restart',
    L.Restart,
    choice({
      newPage: c_oKweLineNumberRestartType.NewPage,
      newSection: c_oKweLineNumberRestartType.NewSection,
      continuous: c_oKweLineNumberRestartType.Continuous,
    }),
  ),
]);

const pageNumbers = new List(items, [
  attribute('w:fmt', Page.fmt, numberFormats),
  attribute('w:start', Page.start, long),
  attribute('w:chapStyle', Page.chapStyle, long),
  attribute('w:chapSep', Page.chapSep, choice(ChapterSeparator)),
]);

const column = new List(items, [attribute('w:w', C.ColumnW, twips), attribute('w:space', C.ColumnSpace, twips)]);
/**
 * The spacing and widths here have codes apart from those of a single column, so w:space on w:cols
 * and w:space on a w:col do not collide.
 */
const columns = new List(items, [
  attribute('w:equalWidth', C.EqualWidth, onOff),
  attribute('w:num', C.Num, long),
  attribute('w:sep', C.Sep, onOff),
  attribute('w:space', C.Space, twips),
  group('w:col', C.Column, column),
]);

const documentGrid = new List(items, [
  attribute('w:type', Grid.Type, choice(DocGridKind)),
  attribute('w:linePitch', Grid.LinePitch, twips),
  attribute('w:charSpace', Grid.CharSpace, long),
]);

const paperSource = new List(items, [
  attribute('w:first', c_oSerPaperSource.First, long),
  attribute('w:other', c_oSerPaperSource.Other, long),
]);

/** The headers or the footers of a section: each is a place in the list of the whole document. */
function references(name: string, item: number, isHeader: boolean): Field {
  // Headers and footers share this field and the element code inside the group; the outer item and
  // the isHeader flag tell them apart. The group holds nothing but numbers, as the content of a
  // header lies elsewhere.
  return {
    items: [item],
    encode(out: DocumentEncoder, framing, from) {
      const found = from.all(name).map((reference) => out.registerHeader(reference, isHeader));
      // References that could not be registered are dropped. The test is against undefined, since
      // a place of 0 is a valid number and must stay.
      const places = found.filter((place) => place !== undefined);
      // Without this, a section with no usable reference would still write an empty group. With
      // places 0 and 2 the group holds two longs, in the order of the references.
      if (places.length === 0) return;
      const mark = framing.open(out.memory, item);
      for (const place of places) items.long(out.memory, T.hdrftrelem, place);
      closeItem(out.memory, mark);
    },
    decode(input: DocumentDecoder, _item, length, into) {
      items.read(input.stream, length, (part) => {
        // The number is read from the stream just for the expected code. When the decoder has no
        // header for it, nothing is added to the section.
        const reference = part === T.hdrftrelem && input.referToHeader(input.stream.GetLong(), isHeader);
        if (reference) into.add(reference);
      });
    },
  };
}

const sectionKinds = choice({
  nextPage: ESectionMark.sectionmarkNextPage,
  nextColumn: ESectionMark.sectionmarkNextColumn,
  continuous: ESectionMark.sectionmarkContinuous,
  evenPage: ESectionMark.sectionmarkEvenPage,
  oddPage: ESectionMark.sectionmarkOddPage,
});

/** Three settings of different elements stand in one group, the last of them the same for the whole document. */
const settings: Field = {
  items: [T.setting],
  encode({ memory, evenAndOddHeaders }: DocumentEncoder, framing, from) {
    const { titlePg, EvenAndOddHeaders, SectionType } = c_oSerProp_secPrSettingsType;
    // The group is opened whatever the section holds, so it can be written with no settings in it.
    const mark = framing.open(memory, T.setting);
    const titlePage = from.child('w:titlePg');
    // A w:titlePg without w:val counts as on. One that is switched off is left out rather than
    // written as 0, which reads back the same way, as no element.
    if (titlePage && onOff.encode(titlePage.get('w:val') ?? '1')) properties.byte(memory, titlePg, 1);
    // Comes from the encoder and not from the section, so the same flag is repeated in the group
    // of each section.
    if (evenAndOddHeaders) properties.byte(memory, EvenAndOddHeaders, 1);
    const kind = sectionKinds.encode(from.child('w:type')?.get('w:val') ?? '') as number | undefined;
    // Compared with undefined so that a kind whose code is 0 would still be written.
    if (kind !== undefined) properties.byte(memory, SectionType, kind);
    closeItem(memory, mark);
  },
  decode(input: DocumentDecoder, _item, length, into) {
    const { titlePg, EvenAndOddHeaders, SectionType } = c_oSerProp_secPrSettingsType;
    properties.read(input.stream, length, (part) => {
      // Each setting is one byte wide and is read before its code is looked at, so an unknown code
      // has its byte consumed too.
      const setting = input.stream.GetUChar();
      // The flag for even and odd headers goes to the decoder instead of the section. It is set
      // here but not cleared, so one section that carries it is enough and a 0 in a later one
      // changes nothing.
      if (part === titlePg && setting) into.add(new XmlElement('w:titlePg'));
      else if (part === EvenAndOddHeaders && setting) input.evenAndOddHeaders = true;
      else if (part === SectionType) {
        // A number without a known kind yields no w:type element, which leaves the section without
        // a stated kind.
        const kind = sectionKinds.decode(setting);
        if (kind) into.add(new XmlElement('w:type', { 'w:val': kind }));
      }
    });
  },
};

/**
 * Order matters here: it gives the elements their place in XML. The settings field adds both
 * w:type and w:titlePg, which belong at different points, so placeOf holds those places apart from
 * the field itself. The first entry likewise gives header and footer references one common place,
 * although two fields produce them. Move or add an entry with the order of the file format in
 * mind.
 */
const formatting: readonly Field[] = [
  placeOf('w:headerReference', 'w:footerReference'),
  references('w:headerReference', T.headers, true),
  references('w:footerReference', T.footers, false),
  settings,
  group('w:footnotePr', T.footnotePr, new List(items, footnoteFields)),
  group('w:endnotePr', T.endnotePr, new List(items, endnoteFields)),
  placeOf('w:type'),
  group('w:pgSz', T.pgSz, pageSize),
  group('w:pgMar', T.pgMar, pageMargins),
  group('w:paperSrc', T.paperSrc, paperSource),
  group('w:pgBorders', T.pgBorders, pageBorders),
  group('w:lnNumType', T.lnNumType, lineNumbers),
  group('w:pgNumType', T.pageNumType, pageNumbers),
  group('w:cols', T.cols, columns),
  value('w:formProt', T.formProt, onOff),
  value('w:vAlign', T.vAlign, verticalAlignments),
  value('w:noEndnote', T.noEndnote, onOff),
  placeOf('w:titlePg'),
  ...keptPlaces('w:textDirection'),
  value('w:bidi', T.bidi, onOff),
  value('w:rtlGutter', T.rtlGutter, onOff),
  group('w:docGrid', T.docGrid, documentGrid),
  ...keptPlaces('w:printerSettings'),
];

/**
 * The earlier state of a section is described by the same fields but without w:sectPrChange, so a
 * recorded change cannot hold another one.
 */
const before = new List(items, formatting);

export const sectionProperties = new List(items, [
  ...formatting,
  group('w:sectPrChange', T.sectPrChange, revision(group('w:sectPr', c_oSerRevision.sectPr, before))),
]);
