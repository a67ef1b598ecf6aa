import { GraphicObjectType } from '#pravik/common/base/codes/binary/presentationBinary.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { type Field, group } from '../binary/List.ts';
import { Record } from '../binary/Record.ts';
import { encodeWhole } from '../binary/rest.ts';
import type { Body, Encoder } from '../binary/state.ts';
import { text } from '../xml/scalars.ts';
import { XmlElement, xml } from '../xml/XmlElement.ts';

// A film or a sound is a picture that plays a file: the type of its record tells which.

const kinds: { readonly [name: string]: number } = {
  'a:videoFile': GraphicObjectType.Video,
  'a:quickTimeFile': GraphicObjectType.Video,
  'a:audioFile': GraphicObjectType.Audio,
  'a:wavAudioFile': GraphicObjectType.Audio,
};
/** The elements that are made for a file of which nothing else is said. */
const usual: readonly string[] = ['a:videoFile', 'a:audioFile'];
/** Sounds of the oldest form have their file within the package alone. */
const linkOf = (played: XmlElement): string => (played.name === 'a:wavAudioFile' ? 'r:embed' : 'r:link');
const embeddedMedia = '{DAA4B4D4-6D71-4841-9C94-3DE7FCFB9230}';
const file = group(
  'media',
  5,
  new Record([
    [0, 'name', text],
    [1, 'start', text],
    [2, 'end', text],
  ]),
);

interface Played {
  readonly type: number;
  readonly name: string;
  /** How much is left out at either end, in milliseconds. */
  readonly start: string | undefined;
  readonly end: string | undefined;
}

const embeddedIn = (about: XmlElement): XmlElement | undefined =>
  about
    .child('p:extLst')
    ?.children.flatMap((extension) => extension.children)
    .find(({ name }) => name === 'p14:media');

function playedBy(out: Encoder, about: XmlElement | undefined): Played | undefined {
  const played = about?.children.find((child) => kinds[child.name]);
  if (!played) return undefined;
  // The newer form has the file within the package, where the older one names it by its address.
  const embedded = about && embeddedIn(about);
  const older = played.get(linkOf(played));
  const id = embedded?.get('r:embed') ?? older;
  const name = id && out.part.picture(id);
  // Both lead to one file. A relationship that nobody has followed would be kept, with a second copy of it.
  if (name && older && older !== id) out.part.target(older);
  if (!name || !about) return undefined;
  // The file is written anew under both names. What else is said of it stays where it is.
  const at = embedded?.attributes.indexOf('r:embed') ?? -1;
  if (at >= 0) embedded!.attributes.splice(at, 2);
  if (older !== undefined) played.attributes.splice(played.attributes.indexOf(linkOf(played)), 2);
  const isPlain = usual.includes(played.name) && !played.attributes.length && !played.children.length;
  const isTold = (child: XmlElement): boolean =>
    (child === played && isPlain) ||
    (child.name === 'p:ext' && child.get('uri') === embeddedMedia && embedded?.children.length === 0);
  about.children = about.children.filter((child) => !isTold(child));
  const extensions = about.child('p:extLst');
  if (extensions) {
    extensions.children = extensions.children.filter((child) => !isTold(child));
    extensions.isTaken = extensions.children.length === 0;
  }
  const trim = embedded?.peek('p14:trim');
  return { type: kinds[played.name]!, name, start: trim?.get('st'), end: trim?.get('end') };
}

/** Pictures of slides. What they say of themselves stands on the path of elements that is given. */
export const mediaPicture = (name: string, path: readonly string[], picture: Body): Field => ({
  items: [GraphicObjectType.Picture, GraphicObjectType.Video, GraphicObjectType.Audio],
  elements: [name],
  encode(out, framing, from) {
    const played = playedBy(out, from.find(...path));
    const mark = framing.open(out.memory, played?.type ?? GraphicObjectType.Picture);
    if (played) {
      const { name: media, start, end } = played;
      file.encode(out, items, new XmlElement('media', { name: media, start, end }));
    }
    encodeWhole(out, picture, from);
    closeItem(out.memory, mark);
  },
  decode(input, type, length, into) {
    const result = into.add(new XmlElement(name));
    const start = input.stream.cur;
    picture.decode(input, length, result);
    if (type === GraphicObjectType.Picture) return;
    input.stream.Seek2(start);
    const holder = new XmlElement('media');
    items.read(input.stream, length, (item, size) => {
      if (item === 5) file.decode(input, item, size, holder);
    });
    const media = holder.child('media')?.get('name');
    const about = result.find(...path);
    if (!media || !about) return;
    const isVideo = type === GraphicObjectType.Video;
    const { link, embedded } = input.part.media(media, isVideo);
    let played = about.children.find((child) => kinds[child.name] === type);
    if (!played) {
      const behind = about.children.findIndex((child) => child.name === 'p:custDataLst' || child.name === 'p:extLst');
      played = new XmlElement(isVideo ? 'a:videoFile' : 'a:audioFile');
      about.children.splice(behind < 0 ? about.children.length : behind, 0, played);
    }
    played.set(linkOf(played), link);
    if (embedded === undefined) return;
    const known = embeddedIn(about);
    known?.set('r:embed', embedded);
    if (known || played.name === 'a:wavAudioFile') return;
    const extension = xml('p:ext', { uri: embeddedMedia }, xml('p14:media', { 'r:embed': embedded }));
    about.obtain('p:extLst').children.unshift(extension);
  },
});
