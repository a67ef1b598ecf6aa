/*
 * Reads the named shows of a presentation and turns its show settings into a p:showPr element. The
 * list that readNamedShows gives goes into readShowSettings, which looks the chosen show up by
 * name and writes its index as the id. The named shows must therefore be numbered from 0 in the
 * order of that list wherever they are written.
 */
import { type OfficeRecord, wideText } from '../escher/index.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { Rec } from './codes.ts';
import { textIn } from './textIn.ts';

const Flag = {
  byTime: 1,
  noAnimations: 2,
  range: 4,
  named: 8,
  inWindow: 16,
  kiosk: 32,
  noSpeech: 64,
  loop: 128,
} as const;
const nameSize = 64;

/** The shows of some slides, by their names, with the numbers of these. */
export interface NamedShow {
  readonly name: string;
  readonly slides: readonly number[];
}

export const readNamedShows = (document: OfficeRecord): NamedShow[] =>
  (document.child(Rec.namedShows)?.all(Rec.namedShow) ?? []).map((show) => {
    const reader = show.child(Rec.namedShowSlides)?.reader();
    const slides: number[] = [];
    // A rest of fewer than four bytes is ignored, and a show without a record of slides keeps an
    // empty list.
    while (reader && reader.left >= 4) slides.push(reader.u32());
    return { name: textIn(show), slides };
  });

/** How the whole presentation is shown; nothing where that is the usual way. */
export function readShowSettings(document: OfficeRecord, shows: readonly NamedShow[]): XmlElement | undefined {
  const record = document.child(Rec.showSettings);
  if (!record) return undefined;
  // Restart lies at byte 4, the range at 8 and 10, the name from 12 up to 76 and the flags at 76.
  const reader = record.reader().skip(4);
  const restart = reader.u32();
  const [st, end] = [reader.u16(), reader.u16()];
  const name = wideText(record.data.subarray(12, 12 + nameSize));
  const flags = reader.skip(nameSize).u8();
  const has = (flag: number): boolean => (flags & flag) > 0;
  // An unknown name gives -1, so the range or all slides are taken.
  const named = has(Flag.named) ? shows.findIndex((show) => show.name === name) : -1;
  // Flags of 1 alone are the usual way; 0x89 is 128 + 8 + 1, a looping named show by time.
  if (flags === Flag.byTime) return undefined;
  return xml(
    'p:showPr',
    {
      loop: has(Flag.loop) ? 1 : undefined,
      showNarration: has(Flag.noSpeech) ? 0 : 1,
      showAnimation: has(Flag.noAnimations) ? 0 : undefined,
      useTimings: has(Flag.byTime) ? undefined : 0,
    },
    has(Flag.kiosk) ? xml('p:kiosk', { restart }) : xml(has(Flag.inWindow) ? 'p:browse' : 'p:present'),
    named >= 0
      ? xml('p:custShow', { id: named })
      : has(Flag.range) && st > 0
        ? xml('p:sldRg', { st, end: Math.max(end, st) })
        : xml('p:sldAll'),
  );
}
