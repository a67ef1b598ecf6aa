/*
 * Writes a comment with its replies as nested JSON and fills a comment from such JSON. Both
 * directions join the simple object that CCommentData handles itself with four more fields, and
 * call themselves for the replies, to whatever depth these nest.
 */
import { CCommentData } from '../../../word/annotations/CCommentData.ts';
import { isObject, type JsonObject, listOf, node, objectOf, rowsOf, text } from '../base/node.ts';
import type { ReaderFromJSON } from '../ReaderFromJSON.ts';
import type { WriterToJSON } from '../WriterToJSON.ts';

// What a comment says beside its text, in the words that scripts have for it, and some more.

const own = rowsOf<CCommentData>();
const others = node(
  () => new CCommentData(),
  [
    own('UserId', 'm_sUserId', text),
    own('ProviderId', 'm_sProviderId', text),
    own('Initials', 'm_sInitials', text),
    own('UtcTime', 'm_sQVTime', text),
  ],
);

export const writeComment = (data: CCommentData, writer: WriterToJSON): JsonObject => ({
  ...data.ConvertToSimpleObject(),
  ...(others.write(data, writer) as JsonObject),
  Replies: data.m_aReplies.map((reply) => writeComment(reply, writer)),
});

export function readComment(json: unknown, into: CCommentData, reader: ReaderFromJSON): void {
  // Replies are taken out first, so that ReadFromSimpleObject never sees them; the loop below adds
  // them and skips entries that are no objects.
  const { Replies, ...given } = objectOf(json);
  into.ReadFromSimpleObject(given);
  others.fill(given, into, reader);
  for (const one of listOf(Replies)) {
    if (!isObject(one)) continue;
    const reply = new CCommentData();
    readComment(one, reply, reader);
    into.Add_Reply(reply);
  }
}
