import { XmlElement, xml } from '../xml/XmlElement.ts';
import { emu } from './units.ts';

// Pictures of the older drawing language, as the newer one has them.

const styleLength = (style: string, name: string): number =>
  (emu.encode(new RegExp(`(?:^|;)\\s*${name}\\s*:\\s*([^;]+)`).exec(style)?.[1]?.trim() ?? '0') as
    | number
    | undefined) ?? 0;

/** The picture that a shape shows, in the elements of a prefix. It names the picture by a relationship of its own part. */
export function pictureOfShape(prefix: string, shape: XmlElement): XmlElement | undefined {
  const data = shape.child('v:imagedata');
  const id = data?.get('o:relid') ?? data?.get('r:id');
  if (!id) return undefined;
  const style = shape.get('style') ?? '';
  const size = { cx: styleLength(style, 'width'), cy: styleLength(style, 'height') };
  return xml(
    `${prefix}:pic`,
    {},
    xml(
      `${prefix}:nvPicPr`,
      {},
      new XmlElement(`${prefix}:cNvPr`, { id: 0, name: data?.get('o:title') ?? '' }),
      new XmlElement(`${prefix}:cNvPicPr`),
      prefix === 'p' ? [new XmlElement('p:nvPr')] : [],
    ),
    xml(`${prefix}:blipFill`, {}, xml('a:blip', { 'r:embed': id }), xml('a:stretch', {}, new XmlElement('a:fillRect'))),
    xml(
      `${prefix}:spPr`,
      {},
      xml('a:xfrm', {}, new XmlElement('a:off', { x: 0, y: 0 }), new XmlElement('a:ext', size)),
      xml('a:prstGeom', { prst: 'rect' }, new XmlElement('a:avLst')),
    ),
  );
}
