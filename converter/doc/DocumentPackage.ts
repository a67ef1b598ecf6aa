/*
 * Builds the bytes of a new package from the streams of an older text document. All text of the
 * old file is one run of letters, in which the body, notes, headers, comments and boxes follow
 * each other, so most tables give places that count from the start of their own share. The marks
 * and sections are gathered first, for one story writer puts them into the body as it reaches
 * their places. The same writer then serves headers, notes and comments, each time with the links
 * of the part that it writes for. A file without its tables or text makes the reading throw before
 * any part exists.
 */
import { type PartType, Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetLinks } from '../binary/state.ts';
import type { CompoundFile } from '../compound/CompoundFile.ts';
import { folderAsFile } from '../compound/embeddedFile.ts';
import { macrosOf, takeMacros } from '../compound/olderMacros.ts';
import { joinAnswers } from '../docx/comments.ts';
import type { DrawnShape } from '../escher/DrawnShape.ts';
import { FoundPictures } from '../package/foreignFile.ts';
import { TargetPackage } from '../package/TargetPackage.ts';
import { takeSummary } from '../properties/summary.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { Bytes } from './Bytes.ts';
import { DocumentFile } from './DocumentFile.ts';
import { Drawings } from './Drawings.ts';
import { Table } from './FileInformation.ts';
import { readFonts } from './fonts.ts';
import { PictureBullets, readLists } from './lists.ts';
import {
  PlacedElements,
  readAnchors,
  readBookmarks,
  readComments,
  readLockedFields,
  readNotes,
  readPermissions,
} from './marks.ts';
import { type RangeOfBox, StoryWriter, type TextRange } from './StoryWriter.ts';
import { Styles } from './Styles.ts';
import { readSection } from './sections.ts';
import { readSettings } from './settings.ts';
import { type Places, readNames, readPlaces } from './tables.ts';

/** The parts of a compound file by their names. */
export type Streams = Pick<CompoundFile, 'read'> & Partial<Pick<CompoundFile, 'find'>>;

/**
 * Bytes of the record that goes with each place in a table. Tables read with the size 0 hold bare
 * places.
 */
const sectionSize = 12;
const boxSize = 22;
const breakSize = 6;
/** The option of a shape that names its text, and which of the boxes it is through which this flows. */
const textNumber = 128;
/** Texts of the separators of notes come before those of the sections, each of which has as many. */
const textsPerSection = 6;
/**
 * The order is that in which the file stores the texts of a section: the index here is added to
 * the number of its first text, so the entries must not be rearranged.
 */
const headerKinds: readonly (readonly [kind: 'header' | 'footer', type: string])[] = [
  ['header', 'even'],
  ['header', 'default'],
  ['footer', 'even'],
  ['footer', 'default'],
  ['header', 'first'],
  ['footer', 'first'],
];

/** The package that says the same as an older file. */
export function makePackage(
  compound: Streams,
  main: Uint8Array,
  log: (line: string) => void,
  keepsMacros = true,
): Uint8Array {
  const file = new DocumentFile(compound, new Bytes(main), log);
  const { lengths } = file.information;
  // Each share begins where the one before it ends. With 100 letters in the body, 20 in footnotes,
  // 30 in headers and none in macros, headers begin at 120 and comments at 150. Macros get no
  // start of their own but must be counted, or all later shares would shift.
  const footnotesStart = lengths.main;
  const headersStart = footnotesStart + lengths.footnotes;
  const commentsStart = headersStart + lengths.headers + lengths.macros;
  const endnotesStart = commentsStart + lengths.comments;
  const boxesStart = endnotesStart + lengths.endnotes;
  const headerBoxesStart = boxesStart + lengths.boxes;

  const pictures = new FoundPictures(log);
  const target = new TargetPackage('/word', pictures.source, log);
  const document = Types.mainDocument.filename;
  target.linksOf('/').relate(Types.mainDocument.relationType, document);
  const links = target.linksOf(document);
  // The method is bound because it is handed on inside another object and would lose its own
  // there.
  if (compound.find && keepsMacros) takeMacros(macrosOf({ find: compound.find.bind(compound) }), target, links);

  const fonts = readFonts(file.table(Table.Fonts));
  const styles = new Styles(file.table(Table.Styles), log);
  const context = {
    fonts: fonts.names,
    authors: readNames(file.table(Table.ReviewAuthors)).map(({ name }) => name),
    styleId: (style: number): string | undefined => styles.id(style),
  };
  const placed = new PlacedElements(Math.max(file.text.length - 1, 0));
  const bullets = readBookmarks(file, placed);
  readPermissions(file, placed);
  const { comments, places: commentPlaces } = readComments(file, placed);

  // Boxes of pages and of headers have separate tables and separate shares of the text, but their
  // ids run on: with three texts for pages, the first of the headers has the id 4.
  const boxTexts = (texts: number, breaks: number, start: number, firstId: number): BoxTexts => ({
    texts: readPlaces(file.table(texts), boxSize),
    breaks: readPlaces(file.table(breaks), breakSize),
    start,
    firstId,
  });
  const ofPages = boxTexts(Table.BoxTexts, Table.BoxBreaks, boxesStart, 1);
  const ofHeaders = boxTexts(Table.HeaderBoxTexts, Table.HeaderBoxBreaks, headerBoxesStart, 1 + ofPages.texts.count);
  const boxText = (shape: DrawnShape, anchorPlace: number): RangeOfBox | undefined => {
    // An anchor belongs to the headers if it lies in their text or in that of their boxes, which
    // is the last share. The comments, endnotes and boxes of pages between the two do not count.
    const isOfHeaders = anchorPlace >= headersStart && (anchorPlace < commentsStart || anchorPlace >= headerBoxesStart);
    return boxRange(isOfHeaders ? ofHeaders : ofPages, shape);
  };

  // Still empty when the marks take it; the loop over the sections below fills this same map,
  // which has to happen before the body is written.
  const sections = new Map<number, XmlElement>();
  const marks = {
    elements: placed.elements,
    notes: readNotes(file),
    comments: commentPlaces,
    anchors: readAnchors(file, headersStart),
    bullets,
    sections,
    lockedFields: readLockedFields(file, [
      [Table.Fields, 0],
      [Table.FootnoteFields, footnotesStart],
      [Table.HeaderFields, headersStart],
      [Table.CommentFields, commentsStart],
      [Table.EndnoteFields, endnotesStart],
      [Table.BoxFields, boxesStart],
      [Table.HeaderBoxFields, headerBoxesStart],
    ]),
  };
  // Embedded objects lie in folders named by an underscore and their number. Streams that cannot
  // search, or an entry that is no folder, give nothing.
  const objectOf = (number: number): Uint8Array | undefined => {
    const folder = compound.find?.('ObjectPool', `_${number}`);
    return folder?.isFolder ? folderAsFile(folder) : undefined;
  };
  const drawings = new Drawings(file, pictures);
  const { ground } = drawings;
  const story = new StoryWriter(file, styles, drawings, context, marks, boxText, objectOf);

  const headerTexts = readPlaces(file.table(Table.HeaderTexts), 0);
  const readSectionAt = (records: Places, index: number): XmlElement => {
    const references = headerKinds.flatMap(([kind, type], place) => {
      // The first six texts are separators of notes, hence the one added to the index. The default
      // footer has the place 3 in the list, so it is text 9 for the first section and text 15 for
      // the second.
      const range = rangeOf(headerTexts, (index + 1) * textsPerSection + place, headersStart);
      // A range of fewer than two letters holds at most the parting mark. No reference is written
      // then, and such a section takes over what the section before it shows.
      if (!range || range.to - range.from < 2) return [];
      // The last mark only parts the texts from each other.
      const text = { from: range.from, to: range.to - 1 };
      const root = kind === 'header' ? 'w:hdr' : 'w:ftr';
      // The part gets links of its own, as pictures and hyperlinks in a header are related to the
      // header and not to the document.
      const id = links.add(Types[kind], (own) => xml(root, {}, story.write(text, own)));
      return [xml(`w:${kind}Reference`, { 'w:type': type, 'r:id': id })];
    });
    // The record points into the main stream, where 16 bits of length stand before the properties.
    // The value -1 means that the section has none, and an empty list keeps the defaults.
    const at = records.record(index).i32(2);
    const list = at === -1 ? new Bytes(new Uint8Array(0)) : file.main.part(at + 2, file.main.u16(at));
    const { properties, changed } = readSection(list);
    // The schema wants the references before all other properties of a section.
    properties.children.unshift(...references);
    if (changed) {
      const about = { 'w:author': context.authors[changed.author] ?? '', 'w:date': changed.date };
      properties.add(story.change('w:sectPrChange', about, changed.before));
    }
    return properties;
  };
  const records = readPlaces(file.table(Table.Sections), sectionSize);
  let lastSection: XmlElement | undefined;
  for (let i = 0; i < records.count; i++) {
    lastSection = readSectionAt(records, i);
    // A section is stored under its last letter. With sections from 0 to 40 and from 40 to 100,
    // the first one gets the key 39, and the second stays out of the map because the last section
    // belongs at the end of the body.
    if (i < records.count - 1) sections.set(records.place(i + 1) - 1, lastSection);
  }
  const body = xml('w:body');
  // The section is added only after the text, since it must be the last child of the body.
  story.write({ from: 0, to: lengths.main }, links, undefined, body);
  if (lastSection) body.add(lastSection);

  const addNotes = (kind: 'footnote' | 'endnote', type: PartType, texts: Places, start: number): void => {
    /** What parts the notes from the text: a line, unless somebody has written something else. */
    const separators = (own: TargetLinks): XmlElement[] =>
      ['separator', 'continuationSeparator'].map((name, index) => {
        // Footnotes have their separators at 0 and 1, endnotes at 3 and 4.
        const range = rangeOf(headerTexts, (kind === 'footnote' ? 0 : 3) + index, headersStart);
        const content =
          range && range.to - range.from > 1
            ? story.write({ from: range.from, to: range.to - 1 }, own)
            : xml('w:p', {}, xml('w:r', {}, xml(`w:${name}`)));
        // The separators take the ids -1 and 0, so that the notes themselves can count from 1.
        return xml(`w:${kind}`, { 'w:type': name, 'w:id': index - 1 }, content);
      });
    // The marks in the text decide how many notes there are, not the table of their texts. A note
    // whose text is missing gets the empty range from 0 to 0 and is still written, so that its
    // reference finds something.
    const count = [...marks.notes.values()].filter((note) => note.kind === kind).length;
    links.add(type, (own) => {
      const notes = Array.from({ length: count }, (_, index) => {
        const range = rangeOf(texts, index, start) ?? { from: 0, to: 0 };
        return xml(`w:${kind}`, { 'w:id': index + 1 }, story.write(range, own, kind));
      });
      return xml(`w:${kind}s`, {}, separators(own), notes);
    });
  };
  addNotes('footnote', Types.footnotes, readPlaces(file.table(Table.FootnoteTexts), 0), footnotesStart);
  addNotes('endnote', Types.endnotes, readPlaces(file.table(Table.EndnoteTexts), 0), endnotesStart);
  if (comments.length > 0) {
    const texts = readPlaces(file.table(Table.CommentTexts), 0);
    let extended: XmlElement | undefined;
    // The check for the extended part below works only if this function has run by the time that
    // the call returns.
    links.add(Types.comments, (own: TargetLinks) => {
      const all = comments.map(({ id, author, initials, date }) => {
        // The id of a comment is also the index of its text.
        const text = story.write(rangeOf(texts, id, commentsStart) ?? { from: 0, to: 0 }, own, 'comment');
        const about = { 'w:id': id, 'w:author': author, 'w:date': date, 'w:initials': initials };
        return xml('w:comment', about, text);
      });
      const joined = joinAnswers(
        all,
        comments.map(({ parent }) => parent),
      );
      extended = joined.extended;
      return joined.comments;
    });
    if (extended) links.add(Types.commentsExtended, () => extended!);
  }

  links.add(Types.styles, () => styles.toXml(context));
  const { table, rest } = file.tableAndRest(Table.Lists);
  // An absent table reads as zero here, and then there is no numbering part.
  if (table.u16(0) > 0) {
    links.add(Types.numbering, (own) => {
      // The place counts from the start of the bookmark that holds the bullets. One beyond its
      // end, or a letter without a picture, gives nothing.
      const pictureAt = (place: number): XmlElement | undefined => {
        const { location } = story.format(bullets.from + place, 0).format;
        const isThere = place < bullets.to - bullets.from && location !== undefined;
        return isThere ? drawings.inline(location, own) : undefined;
      };
      return readLists(table, rest, file.table(Table.ListUses), context, new PictureBullets(pictureAt));
    });
  }
  links.add(Types.fontTable, () => fonts.element);
  links.add(Types.settings, () => readSettings(file, ground !== undefined));
  // The settings are told of the colour too, though only whether there is one.
  const paper = ground === undefined ? undefined : xml('w:background', { 'w:color': ground });
  target.addXml(document, Types.mainDocument.contentType, xml('w:document', {}, paper, body));
  takeSummary(compound, target);
  return target.save();
}

/**
 * A text ends where the next begins: with the start 120 and the places 0, 5 and 12, text 1 runs
 * from 125 to 132. An index out of range gives nothing, which callers must handle.
 */
function rangeOf(texts: Places, index: number, start: number): TextRange | undefined {
  if (index < 0 || index >= texts.count) return undefined;
  return { from: start + texts.place(index), to: start + texts.place(index + 1) };
}

/** The texts of boxes, and where each of them goes on in another box. */
interface BoxTexts {
  readonly texts: Places;
  readonly breaks: Places;
  readonly start: number;
  /** The number of the first one among those of all boxes. */
  readonly firstId: number;
}

/** A shape names its text by a number; where it does not, the text names the shape. */
function boxIndex(texts: Places, { id }: DrawnShape, number: number): number | undefined {
  // The record of a text is asked first, and its shape id wins. Only if no record matches does the
  // number of the shape count, and that from one: 3 means index 2, while 0 or a number above the
  // count finds no text.
  for (let i = 0; i < texts.count; i++) if (texts.record(i).u32(14) === id) return i;
  return number > 0 && number <= texts.count ? number - 1 : undefined;
}

/** The text of a box. One that runs through several boxes is that of the first, and the others say their place in it. */
function boxRange({ texts, breaks, start, firstId }: BoxTexts, shape: DrawnShape): RangeOfBox | undefined {
  // The upper 16 bits number the text, the lower ones the place in the chain of boxes: 0x00020001
  // is the second text and the place 1.
  const number = shape.options.number(textNumber) ?? 0;
  const index = boxIndex(texts, shape, number >>> 16);
  if (index === undefined) return undefined;
  const range = rangeOf(texts, index, start);
  // Each box through which a text runs has a break with the index of that text. Only two or more
  // of them make a chain; a single box gets the plain range.
  const parts = Array.from({ length: breaks.count }, (_, i) => i).filter((i) => breaks.record(i).u16(0) === index);
  return range && parts.length > 1 ? { ...range, linked: { id: firstId + index, seq: number & 0xffff } } : range;
}
