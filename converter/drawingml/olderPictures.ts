import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { Encoder, SourceLinks } from '../binary/state.ts';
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

/** What shapes with pictures have in common: each names it. */
export const pictureShapeType = (): XmlElement =>
  xml(
    'v:shapetype',
    {
      id: '_x0000_t75',
      coordsize: '21600,21600',
      'o:spt': 75,
      'o:preferrelative': 't',
      path: 'm@4@5l@4@11@9@11@9@5xe',
      filled: 'f',
      stroked: 'f',
    },
    xml('v:path', { 'o:extrusionok': 'f', gradientshapeok: 't', 'o:connecttype': 'rect' }),
    xml('o:lock', { 'v:ext': 'edit', aspectratio: 't' }),
  );

export interface OlderPicture {
  readonly picture: XmlElement;
  /** The shape that shows it. */
  readonly shape: XmlElement;
  /** Of all relationships, only that of the picture is meant in the older part. */
  readonly links: SourceLinks;
}

/** The picture that an older file has of an object among the older drawings of a slide or a sheet, by the id of its shape. */
export function findOlderPicture({ part }: Encoder, prefix: string, id: string | undefined): OlderPicture | undefined {
  for (const relation of id ? part.idsOf(Types.vmlDrawing.relationType) : []) {
    const drawings = part.open(relation, true);
    const shape = drawings?.readRoot()?.children.find((child) => child.get('id') === id);
    const picture = shape && pictureOfShape(prefix, shape);
    if (!drawings || !picture) continue;
    const links = Object.assign(Object.create(part) as SourceLinks, {
      picture: (own: string) => drawings.links.picture(own),
    });
    return { picture, shape, links };
  }
  return undefined;
}
