/*
 * Builds the whole w:drawing tree for a picture in a line, from its relation, number and size in
 * twips. The source names the attribute that carries the relation as well as its id, so one
 * function serves embedded and linked pictures.
 */
import { type XmlElement, xml } from '../xml/XmlElement.ts';

/**
 * Drawings measure in EMU: 914400 to an inch, against 1440 twips.
 */
const emuPerTwip = 635;
const pictureNamespace = 'http://schemas.openxmlformats.org/drawingml/2006/picture';

/** A picture that stands in a line. Sizes are twips. */
export function inlinePicture(
  source: readonly [attribute: string, id: string],
  number: number,
  width: number,
  height: number,
  crop?: XmlElement,
  description?: string,
): XmlElement {
  // Used for the extent of the place and again for the shape's own, so that the two agree. A width
  // of 1440 twips becomes 914400.
  const size = { cx: Math.round(width * emuPerTwip), cy: Math.round(height * emuPerTwip) };
  // The place and the picture within it share number and name; an empty description leaves the
  // attribute undefined.
  const about = { id: number, name: `Picture ${number}` };
  return xml(
    'w:drawing',
    {},
    xml(
      'wp:inline',
      { distT: 0, distB: 0, distL: 0, distR: 0 },
      xml('wp:extent', size),
      xml('wp:docPr', { ...about, descr: description || undefined }),
      xml(
        'a:graphic',
        {},
        xml(
          'a:graphicData',
          { uri: pictureNamespace },
          xml(
            'pic:pic',
            {},
            xml('pic:nvPicPr', {}, xml('pic:cNvPr', about), xml('pic:cNvPicPr')),
            xml(
              'pic:blipFill',
              {},
              xml('a:blip', { [source[0]]: source[1] }),
              crop,
              xml('a:stretch', {}, xml('a:fillRect')),
            ),
            xml(
              'pic:spPr',
              {},
              xml('a:xfrm', {}, xml('a:off', { x: 0, y: 0 }), xml('a:ext', size)),
              xml('a:prstGeom', { prst: 'rect' }, xml('a:avLst')),
            ),
          ),
        ),
      ),
    ),
  );
}
