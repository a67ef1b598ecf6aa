import { c_nMaxHyperlinkLength } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { c_oKweUrlType, getUrlType } from '../../common/base/urlTypes.ts';
import { called, text } from '../../common/builder/arguments.ts';
import { logError } from '../../common/builder/run.ts';
import { CHyperlinkProperty } from '../../common/interaction/CHyperlinkProperty.ts';

// Where the links lead that scripts make.

const allowedProtocols = /^(?:https?|ftps?|mailto|tel|sms|callto|file):/i;
/** Nothing that a link could run on a click. */
const otherProtocol = /^[a-z][a-z\d+.-]*:(?!\d+(?:\/|$))/i;
/** Whoever types "a.org" may mean a name; a script that makes a link of it means the place. */
const hostName = /^[^\s:/?#.@]+(?:\.[^\s:/?#.@]+)+(?::\d+)?(?:[/?#]|$)/;

/** The address of a link as it is stored; null for a text that is none. */
export function linkAddress(link: string): string | null {
  const address = link.trim();
  if (allowedProtocols.test(address)) return address.replaceAll('%20', ' ');
  const kind = getUrlType(address);
  if (otherProtocol.test(address) || (kind === c_oKweUrlType.Invalid && !hostName.test(address))) {
    if (address) logError(`"${address.slice(0, 40)}" is no address that links may have; the link leads nowhere`);
    return null;
  }
  return (kind === c_oKweUrlType.Email ? `mailto:${address}` : `http://${address}`).replaceAll('%20', ' ');
}

/** A jump within a presentation, in place of an address. */
export const IsLinkPPAction = (link: string): boolean => /^ppaction:\/\/hlink(?:showjump|sldjump)/.test(link);

export const isLinkLength = (link: string): boolean => link.length <= c_nMaxHyperlinkLength;

/** The address, the tip, and the name of a bookmark in place of the address. */
export const linkArguments = [
  called('link', text('')),
  called('screenTip', text('')),
  called('bookmark', text('')),
] as const;

export function linkSettings(link: string, tip: string, bookmark: string): CHyperlinkProperty | null {
  if (Boolean(link) === Boolean(bookmark))
    logError('A link needs either an address or the name of a bookmark; nothing is done');
  if (Boolean(link) === Boolean(bookmark) || !isLinkLength(link)) return null;
  const settings = new CHyperlinkProperty();
  settings.put_Value(link ? linkAddress(link) : null);
  settings.put_ToolTip(tip);
  settings.put_Bookmark(bookmark || null);
  return settings;
}
