import type { SourceLinks } from '../binary/state.ts';
import { signatureLineIn, signatureShape, takeSignatureLine } from '../drawingml/signatureLine.ts';
import { XmlElement, xml } from '../xml/XmlElement.ts';
import { anchorNumbers, behaviourOf, olderBehaviour, olderPlace } from './legacyDrawing.ts';

// Lines for signatures stand among the older shapes of a sheet. The editor has them among its drawings.

/** The element under which the lines of a sheet are brought together. */
export const signatureList = 'signatureLines';

/** Takes the lines out of the older shapes of a sheet, with the names of their pictures. */
export function gatherSignatureLines(links: SourceLinks, shapes: XmlElement): XmlElement | undefined {
  const list = new XmlElement(signatureList);
  shapes.children = shapes.children.filter((shape) => {
    const line = signatureLineIn(shape);
    const place = line ? olderPlace(shape) : [];
    if (!line || place.length === 0) return true;
    const data = shape.child('v:imagedata');
    const picture = links.picture(data?.get('o:relid') ?? data?.get('r:id') ?? '');
    const fill = picture
      ? xml('a:blipFill', {}, xml('a:blip', { 'r:embed': picture }), xml('a:stretch', {}, new XmlElement('a:fillRect')))
      : new XmlElement('a:noFill');
    const about = new XmlElement('xdr:cNvPr', { id: 0, name: '', descr: shape.get('alt') });
    const drawn = xml(
      'xdr:sp',
      {},
      xml('xdr:nvSpPr', {}, about, new XmlElement('xdr:cNvSpPr')),
      xml('xdr:spPr', {}, xml('a:prstGeom', { prst: 'rect' }), fill, xml('a:ln', {}, new XmlElement('a:noFill'))),
      line,
    );
    list.add(xml('xdr:twoCellAnchor', { editAs: behaviourOf(shape) }, place, drawn, new XmlElement('xdr:clientData')));
    return false;
  });
  return list.children.length > 0 ? list : undefined;
}

const points = (length: string | undefined): string => `${Math.round((Number(length) || 0) / 1270) / 10}pt`;

/** The way back: the shape for a drawing that names its picture, and the type that it needs. */
export function olderSignatureLine(anchor: XmlElement): XmlElement[] {
  const drawn = anchor.child('xdr:sp')!;
  const line = takeSignatureLine(drawn)!;
  const file = drawn.find('xdr:spPr', 'a:blipFill', 'a:blip')?.get('r:embed');
  const size = drawn.find('xdr:spPr', 'a:xfrm', 'a:ext');
  const style = `position:absolute;width:${points(size?.get('cx'))};height:${points(size?.get('cy'))};z-index:1`;
  const data = xml(
    'x:ClientData',
    { ObjectType: 'Pict' },
    olderBehaviour(anchor.get('editAs')),
    xml('x:Anchor', {}, anchorNumbers(anchor).join(', ')),
    xml('x:CF', {}, 'Pict'),
    new XmlElement('x:AutoPict'),
  );
  const about = { alt: drawn.find('xdr:nvSpPr', 'xdr:cNvPr')?.get('descr'), style };
  return signatureShape(line, about, file ? new XmlElement('v:imagedata', { picture: file }) : undefined, data);
}
