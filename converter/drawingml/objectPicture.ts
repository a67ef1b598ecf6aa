import { GraphicObjectType, OleObjectChild } from '#pravik/common/base/codes/binary/presentationBinary.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import type { Field } from '../binary/List.ts';
import { encodeWhole } from '../binary/rest.ts';
import type { Body } from '../binary/state.ts';
import { XmlElement, xml } from '../xml/XmlElement.ts';
import { type ReadObject, readOleInfo, writeOleInfo } from './oleInfo.ts';

// In the groups of sheets and texts, files have no place for objects of other programs. They stand there as the pictures that
// everybody shows, and an extension of these leads to the object.

const extension = '{C1A6E0D2-5B7F-4E0B-9D35-7F0C2B8A64E1}';
const name = 'o:OLEObject';

/** The object behind a picture, which is taken out of what the picture says of itself. */
function takeObject(about: XmlElement | undefined): XmlElement | undefined {
  const extensions = about?.peek('a:extLst');
  const own = extensions?.children.find((one) => one.get('uri') === extension);
  if (!extensions || !own) return undefined;
  extensions.children = extensions.children.filter((one) => one !== own);
  if (!extensions.children.length) about!.children = about!.children.filter((child) => child !== extensions);
  return own.child(name);
}

/** Pictures, and objects of other programs. What a picture says of itself stands on the path of elements that is given. */
export const pictureOrObject = (element: string, path: readonly string[], picture: Body): Field => ({
  items: [GraphicObjectType.Picture, GraphicObjectType.Ole],
  elements: [element],
  encode(out, framing, from) {
    const object = takeObject(from.peek(...path));
    const mark = framing.open(out.memory, object ? GraphicObjectType.Ole : GraphicObjectType.Picture);
    if (object)
      writeOleInfo(out, {
        program: object.get('ProgID'),
        isIcon: object.get('DrawAspect') === 'Icon',
        id: object.get('r:id'),
      });
    encodeWhole(out, picture, from);
    closeItem(out.memory, mark);
  },
  decode(input, type, length, into) {
    const { stream } = input;
    const start = stream.cur;
    let info: ReadObject | undefined;
    if (type === GraphicObjectType.Ole)
      items.read(stream, length, (item, size) => {
        if (item === OleObjectChild.Info) info = readOleInfo(input, size);
      });
    stream.Seek2(start);
    const shown = into.add(new XmlElement(element));
    picture.decode(input, length, shown);
    const data = info?.part && input.part.kept(info.part);
    const about = data && shown.find(...path);
    if (!about) return;
    const aspect = info!.isIcon ? 'Icon' : 'Content';
    const object = new XmlElement(name, { Type: 'Embed', ProgID: info!.program, DrawAspect: aspect, 'r:id': data });
    about.obtain('a:extLst').add(xml('a:ext', { uri: extension }, object));
  },
});
