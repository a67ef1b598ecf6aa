import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetLinks } from '../binary/state.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';

const emuPerPoint = 12_700;

/** What a field of the text holds: the file of another program, of which a picture is shown. */
export interface EmbeddedObject {
  /** The name of its program. */
  readonly program: string;
  readonly number: number;
  readonly bytes: Uint8Array;
}

function find(element: XmlElement, name: string): XmlElement | undefined {
  if (element.name === name) return element;
  for (const child of element.children) {
    const found = find(child, name);
    if (found) return found;
  }
  return undefined;
}

/** The object behind its picture; nothing where the drawing is none. */
export function objectElement(
  drawing: XmlElement,
  { program, number, bytes }: EmbeddedObject,
  links: TargetLinks,
): XmlElement | undefined {
  const picture = find(drawing, 'a:blip')?.get('r:embed');
  const size = find(drawing, 'wp:extent');
  if (!picture || !size) return undefined;
  const [width, height] = ['cx', 'cy'].map((side) => Number(size.get(side)) / emuPerPoint) as [number, number];
  const shape = `object${number}`;
  return xml(
    'w:object',
    { 'w:dxaOrig': Math.round(width * 20), 'w:dyaOrig': Math.round(height * 20) },
    xml(
      'v:shape',
      { id: shape, style: `width:${width.toFixed(2)}pt;height:${height.toFixed(2)}pt`, 'o:ole': '' },
      xml('v:imagedata', { 'r:id': picture, 'o:title': '' }),
    ),
    xml('o:OLEObject', {
      Type: 'Embed',
      ProgID: program,
      ShapeID: shape,
      DrawAspect: 'Content',
      ObjectID: `_${number}`,
      'r:id': links.add(Types.oleObject, () => bytes),
    }),
  );
}
