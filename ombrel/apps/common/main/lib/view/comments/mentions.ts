import { Gateway } from '../../core/Gateway.ts';
import { htmlEncode } from '../../core/markup.ts';

/** An address behind a mark that no letter stands before. */
const mention = /\B[@+][A-Z0-9._%+-]+@[A-Z0-9._-]+\.[A-Z]+\b/gi;

export const mentionsIn = (text: string): string[] =>
  Array.from(htmlEncode(text).matchAll(mention), ([match]) => match.slice(1));

/** Has the host tell people that a comment mentions them, whom the text before the change did not mention. */
export function notifyMentioned(guid: string, message: string, oldText = ''): void {
  const known = mentionsIn(oldText);
  const emails = mentionsIn(message).filter((address) => !known.includes(address));
  if (emails.length === 0) return;
  const actionLink = { action: { type: 'comment', data: guid } };
  Gateway.requestSendNotify({ emails, actionId: guid, actionLink, message });
}
