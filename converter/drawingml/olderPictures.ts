import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { Encoder, SourceLinks } from '../binary/state.ts';
import { XmlElement, xml } from '../xml/XmlElement.ts';
import { factorsOf, lightOf } from './light.ts';
import { emu } from './units.ts';

// Pictures of the older drawing language, as the newer one has them.

const styleLength = (style: string, name: string): number =>
  (emu.encode(new RegExp(`(?:^|;)\\s*${name}\\s*:\\s*([^;]+)`).exec(style)?.[1]?.trim() ?? '0') as
    | number
    | undefined) ?? 0;

/** A share as a number, in percent or in 65,536ths. */
export const shareOf = (text: string | undefined): number =>
  (Number.parseFloat(text ?? '') || 0) / (text?.endsWith('f') ? 65_536 : text?.endsWith('%') ? 100 : 1);

const isOn = (text: string | undefined): boolean => text === 't' || text === 'true' || text === '1';
const edges = { l: 'cropleft', t: 'croptop', r: 'cropright', b: 'cropbottom' } as const;

/** What a shape shows of a picture, and in which light: those behind texts are pale. */
export function olderPictureFill(name: string, data: XmlElement, id: string): XmlElement {
  const blip = xml(
    'a:blip',
    { 'r:embed': id },
    isOn(data.get('bilevel')) ? xml('a:biLevel', { thresh: 50_000 }) : undefined,
    isOn(data.get('grayscale')) ? new XmlElement('a:grayscl') : undefined,
    lightOf(shareOf(data.get('gain') ?? '1'), 2 * shareOf(data.get('blacklevel'))),
  );
  const cut = Object.entries(edges).map(
    ([edge, own]) => [edge, Math.round(shareOf(data.get(own)) * 100_000) || undefined] as const,
  );
  const isCut = cut.some(([, share]) => share);
  return xml(
    name,
    {},
    blip,
    isCut ? new XmlElement('a:srcRect', Object.fromEntries(cut)) : undefined,
    xml('a:stretch', {}, new XmlElement('a:fillRect')),
  );
}

/** The way back: what the older language says of the picture in a filling. */
export function olderLook(fill: XmlElement | undefined): Record<string, string | undefined> {
  const inShares = (share: number): string | undefined => (share ? `${Math.round(share * 65_536)}f` : undefined);
  const [blip, part] = [fill?.child('a:blip'), fill?.child('a:srcRect')];
  const { factor, added } = factorsOf(blip?.child('a:lum'));
  return {
    ...Object.fromEntries(
      Object.entries(edges).map(([edge, own]) => [own, inShares(Number(part?.get(edge) ?? 0) / 100_000)]),
    ),
    gain: factor === 1 ? undefined : inShares(factor),
    blacklevel: inShares(added / 2),
    grayscale: blip?.child('a:grayscl') && 't',
    bilevel: blip?.child('a:biLevel') && 't',
  };
}

/** The name by which others know a shape. One that has a name of its own tells both. */
export const idOf = (shape: XmlElement): string => shape.get('o:spid') ?? shape.get('id') ?? '';

/** The picture that a shape shows, in the elements of a prefix. It names the picture by a relationship of its own part. */
export function pictureOfShape(prefix: string, shape: XmlElement): XmlElement | undefined {
  const data = shape.child('v:imagedata');
  const id = data?.get('o:relid') ?? data?.get('r:id');
  if (!data || !id) return undefined;
  const style = shape.get('style') ?? '';
  const size = { cx: styleLength(style, 'width'), cy: styleLength(style, 'height') };
  return xml(
    `${prefix}:pic`,
    {},
    xml(
      `${prefix}:nvPicPr`,
      {},
      new XmlElement(`${prefix}:cNvPr`, { id: 0, name: data.get('o:title') ?? '' }),
      new XmlElement(`${prefix}:cNvPicPr`),
      prefix === 'p' ? [new XmlElement('p:nvPr')] : [],
    ),
    olderPictureFill(`${prefix}:blipFill`, data, id),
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

export interface OlderShape {
  readonly shape: XmlElement;
  /** The groups in which it stands, the innermost first. */
  readonly groups: readonly XmlElement[];
}

/** The shapes of a drawing, and those in its groups. */
export const shapesIn = (drawing: XmlElement, groups: readonly XmlElement[] = []): OlderShape[] =>
  drawing.children.flatMap((shape) => [
    { shape, groups },
    ...(shape.name === 'v:group' ? shapesIn(shape, [shape, ...groups]) : []),
  ]);

/** Where a shape stands on its page, in EMU. A group counts its members in units of its own. */
export function frameOf({
  shape,
  groups: [group, ...outer],
}: OlderShape): [x: number, y: number, w: number, h: number] {
  const style = shape.get('style') ?? '';
  const lengths = (...names: string[]): number[] => names.map((name) => styleLength(style, name));
  if (!group) return lengths('margin-left', 'margin-top', 'width', 'height') as ReturnType<typeof frameOf>;
  const [x, y, w, h] = frameOf({ shape: group, groups: outer });
  const pair = (name: string, usual: string): number[] =>
    (group.get(name) ?? usual).split(',').map((text) => Number(text) || 0);
  const [[left = 0, top = 0], [across = 0, down = 0]] = [pair('coordorigin', '0,0'), pair('coordsize', '1000,1000')];
  const own = (name: string): number =>
    Number.parseFloat(new RegExp(`(?:^|;)\\s*${name}\\s*:([^;]+)`).exec(style)?.[1] ?? '') || 0;
  const [unitX, unitY] = [w / (across || 1000), h / (down || 1000)];
  return [
    x + (own('left') - left) * unitX,
    y + (own('top') - top) * unitY,
    own('width') * unitX,
    own('height') * unitY,
  ];
}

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
    const root = drawings?.readRoot();
    const shape = root && shapesIn(root).find((one) => idOf(one.shape) === id)?.shape;
    const picture = shape && pictureOfShape(prefix, shape);
    if (!drawings || !picture) continue;
    const links = Object.assign(Object.create(part) as SourceLinks, {
      picture: (own: string) => drawings.links.picture(own),
    });
    return { picture, shape, links };
  }
  return undefined;
}
