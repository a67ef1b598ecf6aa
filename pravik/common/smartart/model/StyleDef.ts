/*
 * Holds a style definition, which is a set of labels with their looks, and tells how it is read
 * and written. Labels lie in a map by name, which reading fills through addToLstStyleLbl and
 * writing goes through in order. The stream has a whole text body for each label's text, while the
 * model keeps only its body properties, so textProperties converts between the two and carries
 * kept bytes across.
 */
import { DefinitionAttribute, StyleChild, StyleLabelChild } from '../../base/codes/binary/diagramBinary.ts';
import { keepItem, keptOf } from '../../base/records/keptItems.ts';
import { nested, text as textKind } from '../../base/records/kinds.ts';
import { formatRecord } from '../../format/base/formatRecord.ts';
import type { CShapeStyle } from '../../format/shape/CShapeStyle.ts';
import { bodyPr as bodyKind, type CBodyPr } from '../../format/text/CBodyPr.ts';
import { child, converted, DrawingRecord, items, selfWritten, text } from '../../shapes/binary/DrawingRecord.ts';
import { shapeStyle } from '../../shapes/binary/shapeRecords.ts';
import { Scene3d, Sp3d } from '../../shapes/binary/space3d.ts';
import { textBody } from '../../shapes/binary/textRecords.ts';
import { CTextBody } from '../../shapes/objects/text/CTextBody.ts';
import { definitionChildren, definitionFields, whole } from './records.ts';

const sceneKind = nested<Scene3d>(() => Scene3d);
const scene = selfWritten(() => new Scene3d());

/** The look of the shapes that have a label. */
export class StyleDefStyleLbl extends formatRecord({
  name: textKind,
  scene3d: sceneKind,
  sp3d: nested<Sp3d>(() => Sp3d),
  style: whole<CShapeStyle>(),
  txPr: bodyKind,
}) {}

/** What is kept of a text, such as how deep its letters are, stays with its properties under numbers of its own. */
export const ofText = 1 << 8;

/** Of the text only how it stands in its shape is known. */
const textProperties = converted<CTextBody, CBodyPr>(
  textBody,
  (stored) => {
    const { bodyPr } = stored;
    // The text body is dropped after reading, so what it kept moves to the properties, the one
    // part that lives on.
    if (bodyPr) for (const { item, bytes } of keptOf(stored)) keepItem(bodyPr, item | ofText, bytes);
    return bodyPr;
  },
  (value) => {
    const body = new CTextBody();
    body.setBodyPr(value);
    // Only marked items go back to the body. The others belong to the properties themselves and
    // would end up in the wrong record.
    for (const { item, bytes } of keptOf(value)) if (item & ofText) keepItem(body, item & ~ofText, bytes);
    return body;
  },
);
const label = new DrawingRecord<StyleDefStyleLbl>(
  () => new StyleDefStyleLbl(),
  [text(0, 'name')],
  [
    child(StyleLabelChild.Scene, 'scene3d', scene),
    child(
      StyleLabelChild.Shape3d,
      'sp3d',
      selfWritten(() => new Sp3d()),
    ),
    child(StyleLabelChild.Style, 'style', shapeStyle),
    child(StyleLabelChild.Text, 'txPr', textProperties),
  ],
);

export class StyleDef extends formatRecord({ ...definitionFields, scene3d: sceneKind }) {
  readonly styleLbl = new Map<string, StyleDefStyleLbl>();

  addToLstStyleLbl(added: StyleDefStyleLbl): void {
    // A label with a name that is there already replaces the former one but keeps its place in the
    // order. Labels without a name share the key '', so the last of them stays. The key doesn't
    // follow a later change of the name.
    this.styleLbl.set(added.name ?? '', added);
  }
  getStyleLblList(): StyleDefStyleLbl[] {
    // A new array: adding to it or sorting it leaves the definition as it is.
    return [...this.styleLbl.values()];
  }
}
export const styleDef = new DrawingRecord<StyleDef>(
  () => new StyleDef(),
  [text(DefinitionAttribute.MinVersion, 'minVer'), text(DefinitionAttribute.UniqueId, 'uniqueId')],
  [
    ...definitionChildren,
    child(StyleChild.Scene, 'scene3d', scene),
    items(
      StyleChild.Label,
      label,
      (definition) => definition.styleLbl.values(),
      (definition, added) => definition.addToLstStyleLbl(added),
    ),
  ],
);
