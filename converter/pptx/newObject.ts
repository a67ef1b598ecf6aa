import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetLinks } from '../binary/state.ts';
import { addObject, type EmbeddedObject } from '../package/embeddedPart.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';

/** The object behind its picture on a slide: what the frame around both holds. */
export function newObject(
  picture: XmlElement,
  object: EmbeddedObject,
  size: { readonly cx: number; readonly cy: number },
  links: TargetLinks,
): XmlElement {
  // The number is that of the frame now.
  picture.find('p:nvPicPr', 'p:cNvPr')?.set('id', 0);
  const { program, link } = object;
  const id = link ? links.kept(`${Types.oleObject.relationType} ${link.address}`) : addObject(links, object);
  const look = { name: program, 'r:id': id, imgW: size.cx, imgH: size.cy, progId: program };
  const kind = link ? xml('p:link', { updateAutomatic: link.isAutomatic ? 1 : undefined }) : xml('p:embed');
  return xml(
    'a:graphicData',
    { uri: 'http://schemas.openxmlformats.org/presentationml/2006/ole' },
    xml('p:oleObj', look, kind, picture),
  );
}
