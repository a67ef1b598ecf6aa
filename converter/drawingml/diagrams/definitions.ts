/*
 * Describes two of the definitions that a diagram refers to: the colours and the styles for its
 * shapes, each kept as a set of labels with names. Both begin with the same attributes and the
 * same title, description and categories, which are exported because the layout definition begins
 * with them as well. Under a colour label stand lists of colours for each use; under a style label
 * stand the 3D settings, the text and the references of a shape.
 */
import {
  CategoryAttribute,
  ColorLabelChild,
  ColorListAttribute,
  ColorMethod,
  ColorsChild,
  DefinitionAttribute,
  DefinitionChild,
  HueDirection,
  StyleChild,
  StyleLabelChild,
  TitleAttribute,
} from '#pravik/common/base/codes/binary/diagramBinary.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { type Field, group } from '../../binary/List.ts';
import { Record, type RecordAttribute } from '../../binary/Record.ts';
import { readRest } from '../../binary/rest.ts';
import type { Body } from '../../binary/state.ts';
import { choice, text, unsigned } from '../../xml/scalars.ts';
import { xml } from '../../xml/XmlElement.ts';
import { color } from '../colors.ts';
import { shapeStyle } from '../shapeProperties.ts';
import { scene3d, shape3d } from '../space.ts';
import { textBody } from '../text.ts';

// The colours and the looks that a diagram gives to its shapes, by the labels that the shapes have.

const title = new Record([
  [TitleAttribute.Language, 'lang', text],
  [TitleAttribute.Text, 'val', text],
]);
/**
 * Both the title and the description above use one record, as each is a text with a language; a
 * category instead has a type and a priority.
 */
const category = new Record([
  [CategoryAttribute.Type, 'type', text],
  [CategoryAttribute.Priority, 'pri', unsigned],
]);

/** What every definition says of itself. */
export const definitionAttributes: readonly RecordAttribute[] = [
  [DefinitionAttribute.MinVersion, 'minVer', text],
  [DefinitionAttribute.UniqueId, 'uniqueId', text],
];
/**
 * Spread at the head of each definition's children, so a change here reaches the colours, the
 * style and the layout alike.
 */
export const definitionChildren: readonly Field[] = [
  group('dgm:title', DefinitionChild.Title, title),
  group('dgm:desc', DefinitionChild.Description, title),
  group('dgm:catLst', DefinitionChild.Categories, new Record(null, [group('dgm:cat', 0, category)], true)),
];

/**
 * Holds colours directly under number 0, whichever colour element each one is; the method and the
 * hue direction belong to the list and not to a single colour.
 */
const colorList = new Record(
  [
    [ColorListAttribute.Method, 'meth', choice(ColorMethod)],
    [ColorListAttribute.HueDirection, 'hueDir', choice(HueDirection)],
  ],
  [color(0)],
  true,
);
/**
 * The six lists have the same form, so the child number alone tells a fill from a line or an
 * effect.
 */
const colorLabel = new Record(
  [[0, 'name', text]],
  [
    group('dgm:fillClrLst', ColorLabelChild.Fill, colorList),
    group('dgm:linClrLst', ColorLabelChild.Line, colorList),
    group('dgm:effectClrLst', ColorLabelChild.Effect, colorList),
    group('dgm:txLinClrLst', ColorLabelChild.TextLine, colorList),
    group('dgm:txFillClrLst', ColorLabelChild.TextFill, colorList),
    group('dgm:txEffectClrLst', ColorLabelChild.TextEffect, colorList),
  ],
);
export const diagramColors = new Record(definitionAttributes, [
  ...definitionChildren,
  group('dgm:styleLbl', ColorsChild.Label, colorLabel),
]);

/** Of the text of shapes, records tell how its box is: files know only how deep the letters are. */
const text3d: Body = {
  framing: items,
  // Gives textBody a new element with the same name and an empty `a:bodyPr`, not the one from the
  // file: nothing that `from` holds is written by this step.
  encode: (out, from) => textBody.encode(out, xml(from.name, {}, xml('a:bodyPr', {}))),
  decode: readRest,
};
const styleLabel = new Record(
  [[0, 'name', text]],
  [
    scene3d(StyleLabelChild.Scene, 'dgm:scene3d'),
    shape3d(StyleLabelChild.Shape3d, 'dgm:sp3d'),
    group('dgm:txPr', StyleLabelChild.Text, text3d),
    group('dgm:style', StyleLabelChild.Style, shapeStyle),
  ],
);
/**
 * The scene here belongs to the definition as a whole, while the one in a label belongs to that
 * label; the two have separate numbers.
 */
export const diagramStyle = new Record(definitionAttributes, [
  ...definitionChildren,
  scene3d(StyleChild.Scene, 'dgm:scene3d'),
  group('dgm:styleLbl', StyleChild.Label, styleLabel),
]);
