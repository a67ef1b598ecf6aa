/*
 * Describes slides, layouts, masters and notes pages as records that write their XML to binary
 * items and read it back. Shared fields, such as the common data, the colour map override and the
 * timing, are built once and put into several of the exported records, so a change to one of them
 * reaches each record that lists it. Item numbers have to be distinct within one record only;
 * helpers that take a number let the same element carry a different one in each.
 */
import { GraphicFrameChild } from '#pravik/common/base/codes/binary/presentationBinary.ts';
import { SlideLayoutType } from '#pravik/common/base/codes/slides.ts';
import { type Field, group, placeOf } from '../binary/List.ts';
import { Record, type RecordAttribute, within } from '../binary/Record.ts';
import type { Body } from '../binary/state.ts';
import { fill } from '../drawingml/fills.ts';
import { framedKinds, graphicOf } from '../drawingml/graphicFrame.ts';
import { colorModes, styleReference } from '../drawingml/shapeProperties.ts';
import { shapeTree } from '../drawingml/shapeTree.ts';
import { textListStyle } from '../drawingml/text.ts';
import { colorMap } from '../drawingml/theme.ts';
import { keptElements } from '../package/source.ts';
import { choice, long, onOff, text } from '../xml/scalars.ts';
import { XmlElement } from '../xml/XmlElement.ts';
import { comments } from './comments.ts';
import { frameWithObject, unseenObject } from './embeddedObject.ts';
import { table } from './tables.ts';
import { transition } from './transition.ts';

// Slides, what they are made after, and their notes.

/** The name by which kept elements know a slide: others refer to it by its number. */
export const slideRecord = (id: string | number | undefined): string => `/slide/${id}`;

const { group: tree } = shapeTree(
  'p',
  [graphicOf([...framedKinds, table, unseenObject(GraphicFrameChild.Kept)])],
  frameWithObject,
);

const background = new Record(
  [[0, 'bwMode', colorModes]],
  [group('p:bgPr', 0, new Record([[0, 'shadeToTitle', onOff]], [fill(0)])), group('p:bgRef', 1, styleReference)],
);
const commonData = group(
  'p:cSld',
  0,
  new Record([[0, 'name', text]], [group('p:bg', 0, background), group('p:spTree', 1, within(4, tree))]),
);

/**
 * The single field is a map of the slide's own. a:masterClrMapping has no field here; the decoder
 * below infers it from the absence of a child.
 */
const ownMap = new Record(null, [group('a:overrideClrMapping', 0, colorMap)]);
/** The colours of the master, or a map of the slide's own. */
const mapOverride: Body = {
  encode: (out, from) => ownMap.encode(out, from),
  decode(input, length, into) {
    ownMap.decode(input, length, into);
    // Nothing read stands for the master's colours, so the element that says so is put back;
    // p:clrMapOvr would otherwise be left without a child.
    if (into.children.length === 0) into.add(new XmlElement('a:masterClrMapping'));
  },
};
const override = group('p:clrMapOvr', 1, mapOverride);

/**
 * Item 3 in slides, layouts and masters alike, so the other fields of those records must leave
 * that number free.
 */
const timing = keptElements(3, 'p:timing');
const shownParts = new Record([
  [0, 'dt', onOff],
  [1, 'ftr', onOff],
  [2, 'hdr', onOff],
  [3, 'sldNum', onOff],
]);
/**
 * The number differs by owner: 4 in a layout, 5 in a master and 2 in a notes master.
 */
const headerFooter = (type: number): Field => group('p:hf', type, shownParts);

/**
 * Takes two numbers in a row: 1 and 2 in a slide, 2 and 3 in a layout, 0 and 1 in a notes page.
 * Attributes that follow have to start behind them, as userDrawn does with 4.
 */
const ofMaster = (first: number): RecordAttribute[] => [
  [first, 'showMasterPhAnim', onOff],
  [first + 1, 'showMasterSp', onOff],
];

export const slide = new Record(
  [[0, 'show', onOff], ...ofMaster(1)],
  [commonData, override, transition(2), timing, group('p:cmLst', 4, comments)],
);

export const slideLayout = new Record(
  [
    [0, 'matchingName', text],
    [1, 'preserve', onOff],
    ...ofMaster(2),
    [4, 'userDrawn', onOff],
    [5, 'type', choice(SlideLayoutType)],
  ],
  [commonData, override, transition(2), timing, headerFooter(4)],
);

const textStyles = new Record(null, [
  group('p:titleStyle', 0, textListStyle),
  group('p:bodyStyle', 1, textListStyle),
  group('p:otherStyle', 2, textListStyle),
]);
/**
 * A master has its colour map itself under 1, the number that slides and layouts give to the
 * override.
 */
export const slideMaster = new Record(
  [[0, 'preserve', onOff]],
  [
    commonData,
    group('p:clrMap', 1, colorMap),
    placeOf('p:sldLayoutIdLst'),
    transition(2),
    timing,
    headerFooter(5),
    group('p:txStyles', 6, textStyles),
  ],
);

export const notesPage = new Record(ofMaster(0), [commonData, override]);

/** Behind the master's own records stands the place of its theme. */
export const notesMaster = new Record(null, [
  commonData,
  group('p:clrMap', 1, colorMap),
  headerFooter(2),
  group('p:notesStyle', 3, textListStyle),
  group('theme', 4, new Record([[0, 'index', long]])),
]);
