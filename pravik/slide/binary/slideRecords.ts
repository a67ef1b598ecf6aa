/*
 * Reads and writes slides, layouts, masters, notes pages and notes masters as nested records. Each
 * kind has a form made of attributes and numbered child records, and fields that several kinds
 * share are defined once on `SlideBase`. `asMainObject` wraps the forms for files: reading clears
 * what the loader remembers, lets the form fill a new object, then joins connected drawings and
 * starts the animations, while writing numbers the drawings first. `seenParts` gives bare forms
 * without these steps.
 */
import { GraphicObjectType } from '../../common/base/codes/binary/presentationBinary.ts';
import type { ClrMap } from '../../common/format/colors/ClrMap.ts';
import { CBg, CBgPr } from '../../common/format/masters/CBg.ts';
import { CTextStyles } from '../../common/format/masters/CTextStyles.ts';
import { HF } from '../../common/format/masters/HF.ts';
import type { BinaryPPTYLoader } from '../../common/shapes/binary/BinaryPPTYLoader.ts';
import {
  byte,
  type ChildField,
  child,
  DrawingRecord,
  flag,
  int32,
  type RecordForm,
  selfWritten,
  text,
  writeKeptWithin,
} from '../../common/shapes/binary/DrawingRecord.ts';
import { lastOf, numberDrawings, numbersOf } from '../../common/shapes/binary/drawingNumbers.ts';
import { uniFill } from '../../common/shapes/binary/fillRecords.ts';
import { shapeTree } from '../../common/shapes/binary/objectRecords.ts';
import { grpSpPr, styleRef } from '../../common/shapes/binary/shapeRecords.ts';
import { textListStyle } from '../../common/shapes/binary/textFormatRecords.ts';
import { clrMap } from '../../common/shapes/binary/themeRecords.ts';
import type { CKweSlideTransition } from '../model/CKweSlideTransition.ts';
import { CNotes } from '../model/CNotes.ts';
import { CNotesMaster } from '../model/CNotesMaster.ts';
import { CSld } from '../model/CSld.ts';
import { CTiming } from '../model/CTiming.ts';
import { MasterSlide } from '../model/MasterSlide.ts';
import { Slide } from '../model/Slide.ts';
import type { SlideBase } from '../model/SlideBase.ts';
import { SlideLayout } from '../model/SlideLayout.ts';
import { comments } from './commentRecords.ts';
import { transition } from './showRecords.ts';
import { place } from './slideEntries.ts';

const background = new DrawingRecord<CBg>(
  () => new CBg(),
  [byte(0, 'bwMode')],
  [
    child(
      0,
      'bgPr',
      new DrawingRecord<CBgPr>(() => new CBgPr(), [flag(0, 'shadeToTitle')], [child(0, 'Fill', uniFill)]),
    ),
    child(1, 'bgRef', styleRef),
  ],
);

/** By this number a slide knows what it keeps of the group around its drawings. */
const tree = 1;
/** The drawings of a slide stand in a group that says nothing of itself. */
const drawings: ChildField<CSld> = {
  types: [1],
  read(reader, into) {
    into.spTree = reader.ReadGroupShapeMain(into, tree);
  },
  // The group is written even for a slide with no drawings; only its record of members is then
  // left out.
  write(writer, from) {
    const { spTree } = from;
    const numbers = numbersOf(spTree);
    // The group needs a number that no drawing has. With drawings 2 and 5 it takes 1; with 1, 2
    // and 5 it takes 6, one past the last.
    const id = numbers.has(1) ? lastOf(numbers) + 1 : 1;
    writer.StartRecord(1);
    writer.StartRecord(GraphicObjectType.Group);
    writer.WriteRecord1(0, null, () => {
      writer.WriteRecord1(0, null, () => unnamed.write(writer, { id, name: '' }));
    });
    writer.WriteRecord1(1, null, () => grpSpPr.write(writer, grpSpPr.create()));
    if (spTree.length) writer.WriteRecord1(2, spTree, (members) => shapeTree.write(writer, members));
    // Must use the number that `read` passes on, and come before the group is closed, so that what
    // was kept goes back inside it.
    writeKeptWithin(writer, from, tree);
    writer.EndRecord();
    writer.EndRecord();
  },
};
const unnamed = new DrawingRecord<{ id: number; name: string }>(
  () => ({ id: 1, name: '' }),
  [int32(0, 'id'), text(1, 'name')],
);

const cSld = new DrawingRecord<CSld>(() => new CSld(), [text(0, 'name')], [child(0, 'Bg', background), drawings]);
const commonData: ChildField<SlideBase> = {
  types: [0],
  // The drawings are read onto a `CSld` of its own, which the slide takes over only once it is
  // complete.
  read: (reader, into) => into.fFillFromCSld(cSld.read(reader)),
  write: (writer, from) => writer.WriteRecord1(0, from.cSld, (data) => cSld.write(writer, data)),
};

/**
 * For masters, whose record holds the map directly. `override` uses the same record number but
 * puts the map one record deeper.
 */
const map = (type: number): ChildField<SlideBase> => ({
  types: [type],
  read: (reader, into) => into.setClMapOverride(clrMap.read(reader)),
  write: (writer, from) => writer.WriteRecord2(type, from.clrMap, (value) => clrMap.write(writer, value)),
});
/** A map of the slide's own, or an empty record for that of the master. */
const override: ChildField<SlideBase> = {
  types: [1],
  read(reader, into) {
    // An empty record gives null here. The setter is then not called, and the slide stays without
    // a map of its own.
    const own = ownMap.read(reader).clrMap;
    if (own) into.setClMapOverride(own);
  },
  write: (writer, from) => writer.WriteRecord1(1, from, ({ clrMap: own }) => ownMap.write(writer, { clrMap: own })),
};
const ownMap = new DrawingRecord<{ clrMap: ClrMap | null }>(() => ({ clrMap: null }), null, [
  child(0, 'clrMap', clrMap),
]);

const headerFooter = new DrawingRecord<HF>(
  () => new HF(),
  [flag(0, 'dt'), flag(1, 'ftr'), flag(2, 'hdr'), flag(3, 'sldNum')],
);

/**
 * The record number and the writing come from `child`; only reading differs, as the transition has
 * to go through `applyTransition`.
 */
const shown: ChildField<SlideBase> = {
  ...child<SlideBase, CKweSlideTransition>(2, 'transition', transition),
  read(reader, into) {
    into.applyTransition(transition.read(reader));
  },
};

/** Animations speak of drawings: they end with these. */
const timing: ChildField<SlideBase> = {
  ...child<SlideBase, CTiming>(
    3,
    'timing',
    selfWritten(() => new CTiming()),
  ),
  // Takes the numbers that the drawings have at this moment, so they must be given out before the
  // form is written.
  write: (writer, { timing: all, cSld: { spTree } }) => writer.WriteRecordPPTY(3, all?.forDrawings(numbersOf(spTree))),
};

/** A slide's comments, which are ready to be written then. */
const remarks: ChildField<Slide> = {
  types: [4],
  read(reader, into) {
    const { members, kept } = comments.read(reader);
    // What was kept hangs on the array itself, so that one field carries both; `write` takes it
    // from there again.
    into.writecomments = Object.assign(members, { kept });
  },
  write: (writer, { writecomments }) =>
    writer.WriteRecord2(4, writecomments.length ? writecomments : null, (members) =>
      comments.write(writer, { members, kept: members.kept }),
    ),
};

const slideForm = new DrawingRecord<Slide>(
  () => new Slide(),
  [flag(0, 'show'), flag(1, 'showMasterPhAnim'), flag(2, 'showMasterSp')],
  [commonData, override, shown, timing, remarks],
);

/**
 * Record numbers hold within one form only: 4 is the header and footer here but the comments in
 * `slideForm`, and `headerFooter` has 5 in masters and 2 in notes masters.
 */
const layoutForm = new DrawingRecord<SlideLayout>(
  () => new SlideLayout(),
  [
    text(0, 'matchingName'),
    flag(1, 'preserve'),
    flag(2, 'showMasterPhAnim'),
    flag(3, 'showMasterSp'),
    flag(4, 'userDrawn'),
    byte(5, 'type'),
  ],
  [commonData, override, shown, timing, child(4, 'hf', headerFooter)],
);

const textStyles = new DrawingRecord<CTextStyles>(() => new CTextStyles(), null, [
  child(0, 'titleStyle', textListStyle),
  child(1, 'bodyStyle', textListStyle),
  child(2, 'otherStyle', textListStyle),
]);
const masterForm = new DrawingRecord<MasterSlide>(
  () => new MasterSlide(),
  [flag(0, 'preserve')],
  [commonData, map(1), shown, timing, child(5, 'hf', headerFooter), child(6, 'txStyles', textStyles)],
);

const notesForm = new DrawingRecord<CNotes>(
  () => new CNotes(),
  [flag(0, 'showMasterPhAnim'), flag(1, 'showMasterSp')],
  [commonData, override],
);

const notesMasterForm = new DrawingRecord<CNotesMaster>(() => new CNotesMaster(), null, [
  commonData,
  map(1),
  child(2, 'hf', headerFooter),
  child(3, 'notesStyle', textListStyle),
  {
    types: [4],
    read(reader, into) {
      // Only the place of the theme is noted, not the theme itself; it is null if the record gives
      // none.
      into.themePlace = place.read(reader).place;
    },
    write: (writer, { themePlace }) =>
      writer.WriteRecord1(4, { place: themePlace }, (value) => place.write(writer, value)),
  },
]);

/** Drawings stand on what is being read; what connects them is settled at its end. */
const asMainObject = <T extends SlideBase>(form: DrawingRecord<T>): RecordForm<T> => ({
  read(reader: BinaryPPTYLoader) {
    // Both stores are emptied first, so that nothing left from the object read before is joined to
    // this one.
    reader.ClearConnectedObjects();
    reader.map_shapes_by_id.clear();
    const object = form.create();
    // The object is made before its parts are read, so that the loader can point to it meanwhile.
    reader.TempMainObject = object;
    form.readInto(reader, object);
    reader.TempMainObject = null;
    reader.AssignConnectedObjects();
    const numbers = numbersOf(object.cSld.spTree);
    object.timing?.start(numbers);
    // Numbers in `timing.drawings` count even where no drawing has them: drawings 2 and 3 with a 7
    // there give 7, unless `lastNumber` was higher already.
    object.lastNumber = Math.max(object.lastNumber, lastOf([...numbers, ...(object.timing?.drawings ?? [])]));
    return object;
  },
  write(writer, value) {
    // Comes before the form, because the group and the animations are written from these numbers.
    // The result is stored, so that the next write goes on from it.
    value.lastNumber = numberDrawings(value.cSld.spTree, value.lastNumber);
    form.write(writer, value);
  },
});

export const slide = asMainObject(slideForm);
export const slideLayout = asMainObject(layoutForm);
export const slideMaster = asMainObject(masterForm);
export const notesPage = asMainObject(notesForm);
export const notesMaster = asMainObject(notesMasterForm);

/** The same without what only a file needs. */
export const seenParts = {
  slides: new DrawingRecord<Slide>(
    () => new Slide(),
    [flag(0, 'show'), flag(1, 'showMasterPhAnim'), flag(2, 'showMasterSp')],
    [commonData, override, shown, timing],
  ),
  layouts: layoutForm,
  masters: masterForm,
  notes: notesForm,
};
