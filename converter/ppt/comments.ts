/*
 * Turns the comment records under a slide into plain objects with author, initials, time, place
 * and text. The atom of a record gives date and place in one forward read, while the three texts
 * are looked up in the record by instance number.
 */
import type { OfficeRecord } from '../escher/index.ts';
import type { NewComment } from '../pptx/newComments.ts';
import { Rec } from './codes.ts';
import { laterRecords } from './textBlocks.ts';
import { textIn } from './textIn.ts';

const Part = { author: 0, text: 1, initials: 2 } as const;
const two = (number: number): string => String(number).padStart(2, '0');

export const readComments = (slide: OfficeRecord): NewComment[] =>
  laterRecords(slide, '___PPT10').flatMap((record) => {
    const reader = record.type === Rec.comment ? record.child(Rec.commentAtom)?.reader() : undefined;
    if (!reader) return [];
    const part = (instance: number): string => textIn(record, instance);
    const [year, month] = [reader.skip(4).u16(), reader.u16()];
    // The day of the week stands between.
    const [day, ...clock] = [reader.skip(2).u16(), reader.u16(), reader.u16(), reader.u16()];
    const date = [String(year).padStart(4, '0'), two(month), two(day)].join('-');
    // A month of 0 leaves the time out. The reader only moves forward, so x must be read before y.
    return {
      author: part(Part.author),
      initials: part(Part.initials),
      time: month > 0 ? `${date}T${clock.map(two).join(':')}` : undefined,
      x: reader.skip(2).i32(),
      y: reader.i32(),
      text: part(Part.text).replace(/\r\n?|\v/g, '\n'),
    };
  });
