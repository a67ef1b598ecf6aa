import { crc32 } from '#pravik/common/base/zip/crc32.ts';
import type { SourceLinks, TargetLinks } from '../binary/state.ts';
import { relink } from '../package/source.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';

// Programs that do not know the newer kinds of charts show something else: a picture of the chart, or a text. That is true for
// as long as the chart says the same.

export const olderForm = 'olderForm';

const chartIn = (frame: XmlElement): XmlElement | undefined => frame.peek('a:graphic', 'a:graphicData', 'cx:chart');

/** What tells the picture in a shape from those of other files, where its part may have the same name. */
function sumOfPicture(shown: XmlElement, read: (link: string) => Uint8Array | undefined): string | undefined {
  const link = shown.peek('p:blipFill', 'a:blip')?.get('r:embed');
  const bytes = link === undefined ? undefined : read(link);
  return bytes && String(crc32(bytes));
}

/** What older programs show of a frame with such a chart, and what the chart says. */
export function olderFormOf(part: SourceLinks, frame: XmlElement): XmlElement | undefined {
  const shown = frame.chosenOf?.peek('mc:Fallback')?.children[0];
  const id = shown && chartIn(frame)?.get('r:id');
  const chart = id ? part.open(id, true)?.readRoot() : undefined;
  if (!shown || !chart) return undefined;
  const picture = sumOfPicture(shown, (link) => part.open(link, true)?.readBytes());
  return xml(
    olderForm,
    { picture },
    shown,
    relink(chart, () => undefined),
  );
}

/** Gives a frame what older programs show of it, at the place where it is now, if that is still true. */
export function returnOlderForm(
  part: TargetLinks,
  frame: XmlElement,
  form: XmlElement,
  isSame: (before: XmlElement, now: XmlElement) => boolean,
): void {
  const [shown, before] = form.children;
  const now = chartIn(frame)?.named;
  if (!shown || !before || !now || !isSame(before, now)) return;
  if (sumOfPicture(shown, (name) => part.readKept(name)) !== form.get('picture')) return;
  const linked = relink(shown, (name) => part.kept(name));
  const [place, own] = [linked.peek('p:spPr', 'a:xfrm'), frame.peek('p:xfrm')];
  if (place && own) place.children = own.children;
  frame.chosenOf = xml('mc:AlternateContent', {}, xml('mc:Fallback', {}, linked));
}
