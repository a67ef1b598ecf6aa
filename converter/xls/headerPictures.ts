import { joinBytes } from '#pravik/common/base/joinBytes.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetLinks } from '../binary/state.ts';
import { type DrawingHost, Option, PictureStore, pictureFill, readDrawing, readRecord, rgb } from '../escher/index.ts';
import type { FoundPictures } from '../package/foreignFile.ts';
import { headerPicturePart } from '../xlsx/tables/headerPictures.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';

const emuPerPixel = 9525;
/** Left, in the middle or right; of headers or footers; of all pages, the first one or even ones. */
const sections = /^[LCR][HF](FIRST|EVEN)?$/;

/** The pictures in the headers and footers of a sheet, whose texts have marks in their places. */
export function headerPicturesOf(
  drawing: readonly Uint8Array[],
  store: readonly Uint8Array[],
  found: FoundPictures,
  links: TargetLinks,
): XmlElement | undefined {
  const record = readRecord(joinBytes(drawing));
  const pictures = new PictureStore(readRecord(joinBytes(store)));
  const shapes = record ? readDrawing(record).shapes : [];
  const named = shapes.filter(({ options }) => sections.test(options.own.text(Option.name) ?? ''));
  if (named.length === 0) return undefined;
  const id = links.add(Types.vmlDrawing, (own) => {
    const host: DrawingHost = {
      pictures,
      schemeColor: () => rgb(0, 0, 0),
      addPicture: (bytes) => {
        const name = found.add(bytes);
        return name === undefined ? undefined : own.picture(name);
      },
    };
    return headerPicturePart(
      named.flatMap((shape) => {
        const fill = pictureFill(shape, host, 'xdr:blipFill');
        const anchor = shape.anchor?.reader();
        if (!fill || !anchor) return [];
        const size = { cx: anchor.u32() * emuPerPixel, cy: anchor.u32() * emuPerPixel };
        const look = xml('xdr:spPr', {}, xml('a:xfrm', {}, xml('a:ext', size)));
        const section = shape.options.own.text(Option.name);
        return xml('picture', { id: section }, xml('xdr:pic', {}, fill, look));
      }),
    );
  });
  return xml('legacyDrawingHF', { 'r:id': id });
}
