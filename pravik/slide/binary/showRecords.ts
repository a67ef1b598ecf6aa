/*
 * Reads and writes slide transitions and the settings of the show. A transition passes through
 * StoredTransition, which has the shape of the record: transitionOf makes the model object from
 * it, and storedTransition goes back. The settings are read straight into a CShowPr, and some of
 * its child records say what they have to say by merely being there.
 */
import { c_oKweSlideTransitionTypes, TransitionSpeed } from '../../common/base/codes/slides.ts';
import type { Keeping, KeptItems } from '../../common/base/records/keptItems.ts';
import { uniColor } from '../../common/shapes/binary/colorRecords.ts';
import {
  type AttributeField,
  byte,
  type ChildField,
  child,
  converted,
  DrawingRecord,
  flag,
  int32,
  mark,
  text,
} from '../../common/shapes/binary/DrawingRecord.ts';
import { CKweSlideTransition } from '../model/CKweSlideTransition.ts';
import { CShowPr } from '../model/CShowPr.ts';
import { unchanged } from './unchanged.ts';

// How a presentation is shown, and how its slides come in.

/** The kind of a transition: its element, with the names and the values of the attributes one by one. */
interface StoredKind {
  name?: string;
  readonly names: string[];
  readonly values: string[];
}
/**
 * The attribute repeats, once for each word, and reading appends. All names are written before the
 * values, so a name and its value belong together only by their place in the two lists.
 */
const words = (index: number, name: 'names' | 'values'): AttributeField<StoredKind> => ({
  index,
  read: (stream, into) => void into[name].push(stream.GetString2()),
  write(writer, from) {
    for (const word of from[name]) writer._WriteString1(index, word);
  },
});
const kind = new DrawingRecord<StoredKind>(
  () => ({ names: [], values: [] }),
  [text(0, 'name'), words(1, 'names'), words(2, 'values')],
);

class StoredTransition implements Keeping {
  isOnClick = true;
  after?: number;
  duration?: number;
  speed?: number;
  kind: StoredKind | null = null;
  kept: KeptItems | undefined;
}
const { fast, med, slow } = TransitionSpeed;
const durations: Readonly<Record<number, number>> = { [fast]: 500, [med]: 750, [slow]: 1000 };
/**
 * The first two lengths are upper bounds: 500 is fast, 600 is med, and everything above 750 is
 * slow, even past 1000. A speed read as med gives 750 and is written as med again.
 */
const speedOf = (duration: number): number =>
  duration <= durations[fast]! ? fast : duration <= durations[med]! ? med : slow;

function transitionOf({
  isOnClick,
  after,
  duration,
  speed,
  kind: stored,
  kept,
}: StoredTransition): CKweSlideTransition {
  const result = new CKweSlideTransition();
  result.SlideAdvanceOnMouseClick = isOnClick;
  // Compared with undefined, so that a stored 0 still switches the timed advance on.
  if (after !== undefined) {
    result.SlideAdvanceAfter = true;
    result.SlideAdvanceDuration = after;
  }
  // An exact duration wins over the coarse speed. With neither, the duration of a new
  // CKweSlideTransition stays; a speed that isn't in the table counts as fast.
  if (duration !== undefined) result.TransitionDuration = duration;
  else if (speed !== undefined) result.TransitionDuration = durations[speed] ?? durations[fast]!;
  if (stored) result.parseXmlParameters(stored.name ?? '', stored.names, stored.values);
  result.kept = kept;
  return result;
}

function storedTransition(transition: CKweSlideTransition): StoredTransition {
  const stored = new StoredTransition();
  const { SlideAdvanceAfter, SlideAdvanceDuration, TransitionDuration, TransitionType } = transition;
  stored.isOnClick = transition.SlideAdvanceOnMouseClick;
  if (SlideAdvanceAfter) stored.after = SlideAdvanceDuration;
  // A negative duration is replaced by that of a new transition.
  stored.duration = TransitionDuration >= 0 ? TransitionDuration : new CKweSlideTransition().TransitionDuration;
  stored.kept = transition.kept;
  // Without an effect there is neither speed nor kind, but the click, the waiting time and the
  // duration are still stored.
  if (TransitionType === c_oKweSlideTransitionTypes.None) return stored;
  stored.speed = speedOf(stored.duration);
  stored.kind = { names: [], values: [] };
  const name = transition.fillXmlParams(stored.kind.names, stored.kind.values);
  if (name) stored.kind.name = name;
  return stored;
}

export const transition = unchanged(
  converted(
    new DrawingRecord<StoredTransition>(
      () => new StoredTransition(),
      [flag(0, 'isOnClick'), int32(1, 'after'), int32(2, 'duration'), byte(3, 'speed')],
      [child(0, 'kind', kind)],
    ),
    transitionOf,
    storedTransition,
  ),
);

// The show

/** A record that is there or not. */
const told = (type: number, is: (from: CShowPr) => boolean, set: (into: CShowPr) => void): ChildField<CShowPr> => {
  const empty = mark(() => true);
  return {
    types: [type],
    read(reader, into) {
      // The contents tell nothing but have to be read past all the same; that the record came at
      // all is what calls set.
      empty.read(reader);
      set(into);
    },
    // False becomes null, for which no record is written; true writes one without contents.
    write: (writer, from) => writer.WriteRecord2(type, is(from) || null, () => undefined),
  };
};
const customShow = new DrawingRecord<{ id?: number }>(() => ({}), [int32(0, 'id')]);
const kiosk = new DrawingRecord<{ restart: number | null }>(() => ({ restart: null }), [int32(0, 'restart')]);
const range = new DrawingRecord<{ start?: number; end?: number }>(() => ({}), [int32(0, 'start'), int32(1, 'end')]);

const showPr = new DrawingRecord<CShowPr>(
  () => new CShowPr(),
  [flag(0, 'loop'), flag(1, 'showAnimation'), flag(2, 'showNarration'), flag(3, 'useTimings')],
  [
    told(
      0,
      ({ browse }) => browse,
      (into) => {
        into.browse = true;
      },
    ),
    {
      types: [1],
      read(reader, into) {
        // Children 1, 5 and 6 put their values into the same show object.
        into.obtainShow().custShow = customShow.read(reader).id ?? null;
      },
      write: (writer, { show }) => writer.WriteRecord2(1, show?.custShow, (id) => customShow.write(writer, { id })),
    },
    child(2, 'kiosk', kiosk),
    child(3, 'penClr', uniColor, true),
    told(
      4,
      ({ present }) => present,
      (into) => {
        into.present = true;
      },
    ),
    told(
      5,
      ({ show }) => show?.showAll === true,
      (into) => {
        into.obtainShow().showAll = true;
      },
    ),
    {
      types: [6],
      read(reader, into) {
        const { start, end } = range.read(reader);
        // Half a range is none: a start of 2 without an end gives null. A start of 0 counts, as
        // only undefined is missing.
        into.obtainShow().range = start === undefined || end === undefined ? null : { start, end };
      },
      write: (writer, { show }) => writer.WriteRecord2(6, show?.range, (value) => range.write(writer, value)),
    },
  ],
);

/** What a presentation says of its show, with what nobody here reads of the same part. */
export class PresentationProperties implements Keeping {
  /**
   * Stays null when the record has no child 1.
   */
  showPr: CShowPr | null = null;
  kept: KeptItems | undefined;
}
export const presentationProperties = new DrawingRecord<PresentationProperties>(
  () => new PresentationProperties(),
  null,
  [child(1, 'showPr', unchanged(showPr))],
);
