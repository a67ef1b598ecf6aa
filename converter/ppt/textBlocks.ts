/*
 * Gathers flat lists of records into texts with their styles, languages, fields and links.
 * readTexts cuts the list at each head, and readBlock picks the records it needs out of one such
 * piece by their type. laterRecords and readNumberings read what newer versions add elsewhere; a
 * caller fetches the numberings and hands them in by the kind of text. Places count the UTF-16
 * units of the text.
 */
import { type LittleReader, type OfficeRecord, readRecords, wideText } from '../escher/index.ts';
import { Rec, TextKind } from './codes.ts';
import {
  type CharacterStyle,
  type Numbering,
  type ParagraphStyle,
  readCharacterStyle,
  readLanguage,
  readNumbering,
  readParagraphStyle,
  readRuler,
} from './textStyles.ts';

/**
 * The end is counted from the start of the text and isn't part of the run, which begins where the
 * one before it ends.
 */
export interface Run<Style> {
  end: number;
  style: Style;
  level: number;
}

/** A text with all that is said of it. */
export interface TextBlock {
  kind: number;
  text: string;
  paragraphs: readonly Run<ParagraphStyle>[];
  characters: readonly Run<CharacterStyle>[];
  languages: readonly Run<number | undefined>[];
  ruler: readonly ParagraphStyle[];
  numberings: readonly (Numbering | undefined)[];
  /** Records that stand for a letter of the text: numbers of slides, dates. */
  fields: ReadonlyMap<number, OfficeRecord>;
  links: readonly { start: number; end: number; action: OfficeRecord }[];
}

const fieldRecords: ReadonlySet<number> = new Set([
  ...[Rec.slideNumber, Rec.date, Rec.anyDate, Rec.ownDate, Rec.header, Rec.footer],
]);

/**
 * Turns stored lengths into ends. For a text of 5 letters, lengths 2 and 4 give the ends 2 and 6,
 * and reading stops as 6 is past the text. Where it stops matters, since other runs may follow in
 * the same reader.
 */
function readRuns<Style>(
  reader: LittleReader,
  length: number,
  readStyle: (reader: LittleReader) => { style: Style; level: number },
): Run<Style>[] {
  const runs: Run<Style>[] = [];
  let end = 0;
  // The last run covers a letter behind the text.
  while (end <= length && reader.left >= 8) {
    end += reader.u32();
    runs.push({ end, ...readStyle(reader) });
  }
  return runs;
}

/** Bytes of texts with no letter beyond the first 256. */
function narrowText(bytes: Uint8Array): string {
  let text = '';
  // Done in pieces because a call takes only a limited number of arguments.
  for (let at = 0; at < bytes.length; at += 4096) text += String.fromCharCode(...bytes.subarray(at, at + 4096));
  return text;
}

function readBlock(records: readonly OfficeRecord[], numberings: TextBlock['numberings']): TextBlock {
  const find = (type: number): OfficeRecord | undefined => records.find((record) => record.type === type);
  const wide = find(Rec.wideText);
  // An odd last byte is cut off, as it can't form a letter: 7 bytes are read as 6. Wide text wins
  // where both kinds are there, and without either the text is empty.
  const text = wide
    ? new TextDecoder('utf-16le').decode(wide.data.subarray(0, wide.data.length & ~1))
    : narrowText(find(Rec.narrowText)?.data ?? new Uint8Array());
  const styles = find(Rec.styleRuns)?.reader();
  const levels = find(Rec.levelRuns)?.reader();
  const languages = find(Rec.languageRuns)?.reader();
  const ruler = find(Rec.ruler);
  let paragraphs: Run<ParagraphStyle>[] = [];
  let characters: Run<CharacterStyle>[] = [];
  if (styles) {
    // The level is stored before the style, so the order of these properties matters. The runs of
    // letters start right where those of paragraphs end, which is why both calls share one reader
    // and can't be swapped.
    paragraphs = readRuns(styles, text.length, (reader) => ({
      level: reader.u16(),
      style: readParagraphStyle(reader),
    }));
    characters = readRuns(styles, text.length, (reader) => ({ level: 0, style: readCharacterStyle(reader) }));
  } else if (levels) {
    const readLevel = (reader: LittleReader): { style: ParagraphStyle; level: number } => ({
      style: {},
      level: reader.u16(),
    });
    // An entry has only six bytes, a length and a level; readRuns asks for eight and would miss
    // the last one.
    while (levels.left >= 6) {
      const end = (paragraphs.at(-1)?.end ?? 0) + levels.u32();
      paragraphs.push({ end, ...readLevel(levels) });
    }
  }
  // A range belongs to the action directly before it in the list, and only to one of instance 0. A
  // range without such a neighbour gives no link.
  const links = records.flatMap((record, index) => {
    const action = records[index - 1];
    if (record.type !== Rec.linkRange || action?.type !== Rec.action || action.instance !== 0) return [];
    const reader = record.reader();
    return [{ start: reader.u32(), end: reader.u32(), action }];
  });
  return {
    kind: find(Rec.textHeader)?.reader().u32() ?? TextKind.other,
    text,
    paragraphs,
    characters,
    languages: languages ? readRuns(languages, text.length, readLanguage) : [],
    ruler: ruler ? readRuler(ruler) : [],
    numberings,
    fields: new Map(
      records.flatMap((record) => (fieldRecords.has(record.type) ? [[record.reader().u32(), record]] : [])),
    ),
    links,
  };
}

/** The texts of a list of records: each begins with a head. */
export function readTexts(
  records: readonly OfficeRecord[],
  numberingsOf: (kind: number) => TextBlock['numberings'] = () => [],
): TextBlock[] {
  // Records before the first head belong to no text and are dropped.
  const starts = records.flatMap(({ type }, index) => (type === Rec.textHeader ? [index] : []));
  return starts.map((start, index) => {
    const own = records.slice(start, starts[index + 1]);
    return readBlock(own, numberingsOf(own[0]!.reader().u32()));
  });
}

/** What later versions have added to a record, by the version's name. */
export function laterRecords(record: OfficeRecord | undefined, version: string): OfficeRecord[] {
  // The first tag that has both a name and data and whose name matches is taken; others are passed
  // over.
  for (const tag of record?.child(Rec.tags)?.all(Rec.binaryTag) ?? []) {
    const name = tag.child(Rec.text);
    const data = tag.child(Rec.binaryTagData);
    if (name && data && wideText(name.data) === version) return readRecords(data.data);
  }
  return [];
}

/** The numberings of a text: runs of letters name them by their place. */
export function readNumberings(record: OfficeRecord | undefined): (Numbering | undefined)[] {
  const numberings: (Numbering | undefined)[] = [];
  const reader = record?.reader();
  while (reader && reader.left >= 12) {
    // Entries without a numbering are kept as undefined, because leaving them out would shift the
    // places of those behind.
    numberings.push(readNumbering(reader));
    // The bits tell which further fields follow, and all are passed over to reach the next entry.
    // Bits 0, 1 and 5 make 2 + 2 + 4 = 8 bytes; bit 9 announces a count and as many values of four
    // bytes.
    const further = reader.u32();
    for (const [bit, size] of [
      [0, 2],
      [1, 2],
      [2, 2],
      [5, 4],
      [6, 2],
    ] as const) {
      if ((further >>> bit) & 1) reader.skip(size);
    }
    if ((further >>> 9) & 1) reader.skip(reader.u32() * 4);
  }
  return numberings;
}
