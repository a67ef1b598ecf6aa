import { c_oKweClipboardDataFormat as formats } from '../../common/base/codes/clipboard.ts';
import { viewerPage } from '../../common/base/viewerPage.ts';
import { withLetters, withoutTags } from './copiedLetters.ts';
import type { Copier, CopySink } from './types.ts';

// HTML that was copied may end in a mail. Own data that say more than people see are not in it: it has their name instead,
// under which the pages around the editors keep them.

const sign = 'copiedData;';

/** Gives what was copied, in the kinds asked for; answers the editors' own data of it. */
export function giveCopy(copier: Copier, sink: CopySink, kinds: number): string {
  if (kinds & formats.Text) sink.pushData(formats.Text, copier.getText());
  const internal = kinds & (formats.Internal | formats.Html) ? copier.getInternal() : '';
  if (kinds & formats.Html) {
    const name = internal && copier.hasUnseen() ? (viewerPage()?.keepCopy?.(internal) ?? '') : null;
    sink.pushData(formats.Html, withLetters(copier.getHtml(name === null ? internal : name && sign + name)));
  }
  if (kinds & formats.Internal) sink.pushData(formats.Internal, internal);
  const picture = kinds & formats.Image ? copier.getPicture() : null;
  if (picture) sink.pushData(formats.Image, [picture]);
  return internal;
}

/** Whether HTML that ends within a tag has no words yet. */
const isBeforeWords = (html: string): boolean => withoutTags(html).trim().startsWith('<');

/**
 * The own data that copied HTML has the name of; the empty text where there are none, or nobody has them any more. A mail into
 * which the copy was pasted below other words is no longer that copy.
 */
export function findNamedCopy(html: string): string {
  const at = html.indexOf(sign);
  const isFirst = at >= 0 && isBeforeWords(html.slice(0, at));
  const [name] = isFirst ? (/^[\w-]+/.exec(html.slice(at + sign.length, at + 100)) ?? []) : [];
  return name ? (viewerPage()?.findCopy?.(name) ?? '') : '';
}

/** Puts the own data back where HTML has their name: editors of other kinds find them there. */
export const withNamedCopy = (html: string, data: string): string => html.replace(/copiedData;[\w-]+/, () => data);
