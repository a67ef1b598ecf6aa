import { ShapeChild } from '#pravik/common/base/codes/binary/presentationBinary.ts';
import { localName } from '#pravik/common/xml/localName.ts';
import { type Field, group } from '../binary/List.ts';
import { Record } from '../binary/Record.ts';
import { byte, onOff, type Scalar, text } from '../xml/scalars.ts';
import { XmlElement, xml } from '../xml/XmlElement.ts';
import { pictureShapeType } from './olderPictures.ts';

// The line on which somebody is asked to sign. Files know it in the older drawing language alone, as a picture that says for
// whom it is; here it is a shape filled with that picture.

export const signatureElement = 'o:signatureline';

const letter: Scalar<number> = { ...onOff, decode: (value) => (value ? 't' : 'f') };
/** Who may change what the element says: the user of the program. */
const extension: Scalar<number> = { ...byte, encode: () => 1, decode: () => 'edit' };

/** The numbers and the names of all that it says. */
const attributes = [
  [0, 'addlxml', text],
  [1, 'allowcomments', letter],
  [2, 'v:ext', extension],
  [3, 'id', text],
  [4, 'issignatureline', letter],
  [5, 'provid', text],
  [6, 'showsigndate', letter],
  [7, 'signinginstructions', text],
  [8, 'signinginstructionsset', letter],
  [9, 'sigprovurl', text],
  [10, 'o:suggestedsigner', text],
  [11, 'o:suggestedsigner2', text],
  [12, 'o:suggestedsigneremail', text],
] as const;

export const signatureLine: Field = group(signatureElement, ShapeChild.SignatureLine, new Record(attributes));

/** The request of a shape in the older language, with the names that the record knows: programs do not agree on prefixes. */
export function signatureLineIn(shape: XmlElement): XmlElement | undefined {
  const from = shape.child(signatureElement);
  if (!from) return undefined;
  const line = new XmlElement(signatureElement);
  for (let at = 0; at < from.attributes.length; at += 2) {
    const known = attributes.find(([, name]) => localName(name) === localName(from.attributes[at]!));
    if (known) line.set(known[1], from.attributes[at + 1]!);
  }
  return line;
}

/** The request that a shape of today holds, if it stands for one. */
export function takeSignatureLine(shape: XmlElement | undefined): XmlElement | undefined {
  const line = shape?.child(signatureElement);
  if (line) shape!.children = shape!.children.filter((child) => child !== line);
  return line;
}

/** The shape of the older language, with the type that it needs. The picture is told by attributes of the caller. */
export function signatureShape(
  line: XmlElement,
  shape: Readonly<{ id?: string; alt?: string | undefined; style: string }>,
  picture: XmlElement | undefined,
  ...more: readonly (XmlElement | undefined)[]
): XmlElement[] {
  // Without this, programs show words of their own.
  if (line.get('signinginstructions')) line.set('signinginstructionsset', 't');
  const lock = {
    'v:ext': 'edit',
    ungrouping: 't',
    rotation: 't',
    cropping: 't',
    verticies: 't',
    text: 't',
    grouping: 't',
  };
  const type = pictureShapeType();
  return [
    type,
    xml('v:shape', { ...shape, type: `#${type.get('id')}` }, [picture, xml('o:lock', lock), line, ...more]),
  ];
}
