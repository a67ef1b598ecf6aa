/*
 * Makes the w:object element that a text holds for an embedded object out of the drawing that
 * shows its picture. The picture's relation and the size are looked up in the drawing first; only
 * when all of that is there does the object go into the package and the element get built.
 */
import type { TargetLinks } from '../binary/state.ts';
import { addObject, type EmbeddedObject } from '../package/embeddedPart.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { styleOfPlace, wrapOfPlace } from './vml.ts';

/**
 * Searches depth first, and the element itself counts, so the first match in document order wins.
 */
function find(element: XmlElement, name: string): XmlElement | undefined {
  if (element.name === name) return element;
  for (const child of element.children) {
    const found = find(child, name);
    if (found) return found;
  }
  return undefined;
}

/**
 * An inch has 914400 EMU and 1440 twips, so one twip is 635 EMU.
 */
const twipsPerEmu = 1 / 635;

/** The object behind its picture in a text; nothing where the drawing is none. */
export function newObject(
  drawing: XmlElement,
  object: EmbeddedObject,
  number: number,
  links: TargetLinks,
): XmlElement | undefined {
  const blip = find(drawing, 'a:blip');
  const picture = blip?.get('r:embed') ?? blip?.get('r:link');
  // The first child is taken for the place of the drawing; its size and its style come from there.
  const [place] = drawing.children;
  const size = place?.child('wp:extent');
  // This has to stand before addObject below: a drawing that is turned down must not leave an
  // object in the package.
  if (!picture || !place || !size) return undefined;
  // The same name goes into the shape's id and into ShapeID, which is what ties the object to its
  // picture.
  const shape = `object${number}`;
  // A side of 1905000 EMU gives 3000 twips.
  const inTwips = (side: string): number => Math.round(Number(size.get(side)) * twipsPerEmu);
  return xml(
    'w:object',
    { 'w:dxaOrig': inTwips('cx'), 'w:dyaOrig': inTwips('cy') },
    xml(
      'v:shape',
      { id: shape, style: styleOfPlace(place), 'o:ole': '' },
      xml('v:imagedata', { 'r:id': picture, 'o:title': '' }),
      wrapOfPlace(place),
    ),
    xml('o:OLEObject', {
      Type: 'Embed',
      ProgID: object.program,
      ShapeID: shape,
      DrawAspect: 'Content',
      ObjectID: `_${number}`,
      'r:id': addObject(links, object),
    }),
  );
}
