/*
 * Holds the colour definition of a diagram and the records that read and write it. The records
 * nest as the classes do: a definition has labels, a label has up to six colour lists, and a list
 * has a method, a hue direction and its colours. Labels are kept by name, and spreadColors turns a
 * list into the colours of shapes.
 */
import {
  ColorLabelChild,
  ColorListAttribute,
  ColorMethod,
  ColorsChild,
  DefinitionAttribute,
} from '../../base/codes/binary/diagramBinary.ts';
import { byte as byteKind, given, list, nested, text as textKind } from '../../base/records/kinds.ts';
import { formatRecord } from '../../format/base/formatRecord.ts';
import { type CUniColor, uniColor as colorKind } from '../../format/colors/CUniColor.ts';
import { uniColor } from '../../shapes/binary/colorRecords.ts';
import { byte, child, DrawingRecord, items, text } from '../../shapes/binary/DrawingRecord.ts';
import { definitionChildren, definitionFields, listItems } from './records.ts';

/** Colours, and how they are spread over the shapes that share them. */
export class ClrLst extends formatRecord({
  meth: byteKind,
  hueDir: byteKind,
  list: given(list(colorKind), () => []),
}) {
  /**
   * One colour counts as repeated whatever the method is, as there is no second one to go towards.
   * An empty list can give false, so spreadColors looks at the length first.
   */
  get isRepeated(): boolean {
    return this.meth === ColorMethod.repeat || this.list.length === 1;
  }

  addToLst(index: number, color: CUniColor): void {
    this.list.splice(index, 0, color);
  }
}
const colorList = new DrawingRecord<ClrLst>(
  () => new ClrLst(),
  [byte(ColorListAttribute.Method, 'meth'), byte(ColorListAttribute.HueDirection, 'hueDir')],
  [listItems(0, uniColor)],
);
const colors = nested<ClrLst>(() => ClrLst);

/** The colours of the shapes that have a label. */
export class ColorDefStyleLbl extends formatRecord({
  name: textKind,
  effectClrLst: colors,
  fillClrLst: colors,
  linClrLst: colors,
  txEffectClrLst: colors,
  txFillClrLst: colors,
  txLinClrLst: colors,
}) {}
/**
 * The six lists share one form and differ just in the number of their child record.
 */
const label = new DrawingRecord<ColorDefStyleLbl>(
  () => new ColorDefStyleLbl(),
  [text(0, 'name')],
  [
    child(ColorLabelChild.Effect, 'effectClrLst', colorList),
    child(ColorLabelChild.Fill, 'fillClrLst', colorList),
    child(ColorLabelChild.Line, 'linClrLst', colorList),
    child(ColorLabelChild.TextEffect, 'txEffectClrLst', colorList),
    child(ColorLabelChild.TextFill, 'txFillClrLst', colorList),
    child(ColorLabelChild.TextLine, 'txLinClrLst', colorList),
  ],
);

export class ColorsDef extends formatRecord(definitionFields) {
  readonly styleLbl = new Map<string, ColorDefStyleLbl>();

  /**
   * A label without a name stands under the empty string. One whose name is known replaces the
   * earlier label but keeps its place, and so its turn in writing.
   */
  addToLstStyleLbl(added: ColorDefStyleLbl): void {
    this.styleLbl.set(added.name ?? '', added);
  }
}
export const colorsDef = new DrawingRecord<ColorsDef>(
  () => new ColorsDef(),
  [text(DefinitionAttribute.MinVersion, 'minVer'), text(DefinitionAttribute.UniqueId, 'uniqueId')],
  [
    ...definitionChildren,
    items(
      ColorsChild.Label,
      label,
      (definition) => definition.styleLbl.values(),
      (definition, added) => definition.addToLstStyleLbl(added),
    ),
  ],
);
