/*
 * Turns the records about slides into plain objects: heads, lists with outline texts, footers and
 * colours. The functions stand apart from one another, and each accepts a missing record, for
 * which it gives default values, an empty list or undefined. Fields are read in the order in which
 * they are stored, so the reads can't change places.
 */
import { type OfficeRecord, wideText } from '../escher/index.ts';
import { Rec } from './codes.ts';
import type { FieldTexts } from './TextWriter.ts';
import { readTexts, type TextBlock } from './textBlocks.ts';

/** What a slide says of itself. */
export interface SlideHead {
  geometry: number;
  placeholders: readonly number[];
  masterId: number;
  notesId: number;
  hasMasterShapes: boolean;
  hasMasterColors: boolean;
  hasMasterBackground: boolean;
}

/**
 * Without an atom the flags count as 7, so that the slide takes shapes, colours and background
 * from its master.
 */
export function readHead(slide: OfficeRecord): SlideHead {
  const atom = slide.child(Rec.slideAtom);
  const reader = atom?.reader();
  const geometry = reader?.u32() ?? 16;
  // These eight bytes lie between the geometry and the master's id, so all are read even where
  // they are zero.
  const placeholders = Array.from({ length: 8 }, () => reader?.u8() ?? 0);
  const [masterId, notesId] = [reader?.u32() ?? 0, reader?.u32() ?? 0];
  const flags = reader?.u16() ?? 7;
  return {
    geometry,
    placeholders,
    masterId,
    notesId,
    hasMasterShapes: (flags & 1) > 0,
    hasMasterColors: (flags & 2) > 0,
    hasMasterBackground: (flags & 4) > 0,
  };
}

export interface ListedSlide {
  persistId: number;
  slideId: number;
  texts: readonly TextBlock[];
}

/** The slides, masters or notes of a document, with the texts that the outline keeps for them. */
export function readList(
  list: OfficeRecord | undefined,
  numberingsOf: (slideId: number, kind: number) => TextBlock['numberings'] = () => [],
): ListedSlide[] {
  const records = list?.children ?? [];
  // Each persist record owns the records up to the next one. With starts at 0 and 3, the first
  // slide gets records 1 and 2; the last slide gets all the rest, since its end is undefined.
  const starts = records.flatMap(({ type }, index) => (type === Rec.slidePersist ? [index] : []));
  return starts.map((start, index) => {
    const reader = records[start]!.reader();
    const persistId = reader.u32();
    const slideId = reader.skip(8).u32();
    const own = records.slice(start + 1, starts[index + 1]);
    return { persistId, slideId, texts: readTexts(own, (kind) => numberingsOf(slideId, kind)) };
  });
}

export interface Footers {
  /** The kinds of placeholders that are shown. */
  shown: ReadonlySet<string>;
  texts: FieldTexts;
}

export function readFooters(record: OfficeRecord | undefined): Footers {
  const reader = record?.child(Rec.headersFootersAtom)?.reader();
  const format = reader?.u16() ?? 0;
  const flags = reader?.u16() ?? 0;
  const text = (instance: number): string | undefined => {
    const found = record?.child(Rec.text, instance);
    return found && wideText(found.data);
  };
  const shown = new Set<string>();
  const isToday = (flags & 2) > 0;
  // The date of today needs no text, but a fixed one is shown only where it has some.
  if (flags & 1 && (isToday || text(0))) shown.add('dt');
  if (flags & 8) shown.add('sldNum');
  if (flags & 16 && text(1)) shown.add('hdr');
  if (flags & 32 && text(2)) shown.add('ftr');
  // An undefined date means today's, while an empty one is a fixed date without words. Texts are
  // given even for footers that aren't shown.
  return {
    shown,
    texts: { date: isToday ? undefined : (text(0) ?? ''), dateFormat: format, header: text(1), footer: text(2) },
  };
}

/** The eight colours of a page, as hexadecimal digits. */
export function readColors(page: OfficeRecord | undefined): string[] | undefined {
  const reader = page?.child(Rec.colorScheme, 1)?.reader();
  if (!reader) return undefined;
  // Each colour takes four bytes, the last of which is passed over: ff 00 00 00 becomes FF0000.
  return Array.from({ length: 8 }, () => {
    const digits = [reader.u8(), reader.u8(), reader.u8()].map((part) => part.toString(16).padStart(2, '0'));
    reader.skip(1);
    return digits.join('').toUpperCase();
  });
}
