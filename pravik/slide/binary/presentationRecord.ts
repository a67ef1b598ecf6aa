import { PresentationChild as Child } from '../../common/base/codes/slides.ts';
import { emuPerMM } from '../../common/base/units.ts';
import { CNotesSz, CPres } from '../../common/format/masters/CPres.ts';
import { byte, child, DrawingRecord, flag, int32 } from '../../common/shapes/binary/DrawingRecord.ts';
import { textListStyle } from '../../common/shapes/binary/textFormatRecords.ts';

/** The size of the slides in EMU, with the kind of screen or paper. */
class SlideSize {
  cx = 9_144_000;
  cy = 6_858_000;
  type: number | null = null;
}

/** What the record of a presentation holds, beside the slides. */
export class StoredPresentation extends CPres {
  SlideSize = new SlideSize();

  /** What a presentation was read from, with what has changed since. */
  static of({ pres, Width, Height }: { pres: CPres; Width: number; Height: number }): StoredPresentation {
    const stored = Object.assign(new StoredPresentation(), pres);
    const { SlideSize: before } = stored;
    const [cx, cy] = [Math.round(Width * emuPerMM), Math.round(Height * emuPerMM)];
    // Another size is that of no screen or paper which the file had named.
    const type = cx === before.cx && cy === before.cy ? before.type : null;
    stored.SlideSize = Object.assign(new SlideSize(), before, { cx, cy, type });
    return stored;
  }
}

const size = new DrawingRecord<SlideSize>(() => new SlideSize(), [int32(0, 'cx'), int32(1, 'cy'), byte(2, 'type')]);
const notesSize = new DrawingRecord<CNotesSz>(() => new CNotesSz(), [int32(0, 'cx'), int32(1, 'cy')]);

export const presentation = new DrawingRecord<StoredPresentation>(
  () => new StoredPresentation(),
  [
    flag(0, 'attrAutoCompressPictures'),
    int32(1, 'attrBookmarkIdSeed'),
    flag(2, 'attrCompatMode'),
    byte(3, 'attrConformance'),
    flag(4, 'attrEmbedTrueTypeFonts'),
    int32(5, 'attrFirstSlideNum'),
    flag(6, 'attrRemovePersonalInfoOnSave'),
    flag(7, 'attrRtl'),
    flag(8, 'attrSaveSubsetFonts'),
    int32(9, 'attrServerZoom'),
    flag(10, 'attrShowSpecialPlsOnTitleSld'),
    flag(11, 'attrStrictFirstAndLastChars'),
  ],
  [
    child(Child.SlideSize, 'SlideSize', size),
    child(Child.NotesSize, 'NotesSz', notesSize),
    child(Child.DefaultTextStyle, 'defaultTextStyle', textListStyle),
  ],
);
