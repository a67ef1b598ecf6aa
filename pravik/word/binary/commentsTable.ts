import { c_oSerCommentsType as T } from '../../common/base/codes/binary/documentBinary.ts';
import { closeItem, items } from '../../common/base/memory/itemFraming.ts';
import { keepItem, keptOf } from '../../common/base/records/keptItems.ts';
import { CComment } from '../annotations/CComment.ts';
import { CCommentData } from '../annotations/CCommentData.ts';
import type { CComments } from '../annotations/CComments.ts';
import { converted, flag, type ItemField, type ItemInput, ItemList, type ItemOutput, long, text } from './ItemList.ts';

/** Files write moments in words, the model in milliseconds. */
const moment = converted<string>({
  wire: 'text',
  read: (date: string) => (Number.isNaN(Date.parse(date)) ? undefined : String(Date.parse(date))),
  write: (time) =>
    time && !Number.isNaN(Number(time)) ? `${new Date(Number(time)).toISOString().slice(0, 19)}Z` : undefined,
});

/** Kept beside the comment as it was laid out: the plain text that this had. */
const plainText = 0x100 | T.Content;
const bytesOf = (text: string): Uint8Array => new TextEncoder().encode(text);

/** The formatting of a comment holds for as long as its text does. */
const content: ItemField<CCommentData> = {
  items: [T.Content],
  read({ stream }, into, _item, length) {
    keepItem(into, T.Content, stream.data.slice(stream.cur, stream.cur + length));
  },
  write({ memory }, framing, from) {
    const kept = (item: number): Uint8Array | undefined => keptOf(from).find((one) => one.item === item)?.bytes;
    const text = kept(plainText);
    const bytes = kept(T.Content);
    if (bytes && text && new TextDecoder().decode(text) === from.m_sText) framing.bytes(memory, T.Content, bytes);
  },
};

const replies: ItemField<CCommentData> = {
  items: [T.Replies],
  read(input, into, _item, length) {
    for (const { data } of readComments(input, length)) into.Add_Reply(data);
  },
  write(out, framing, { m_aReplies }) {
    if (m_aReplies.length === 0) return;
    const mark = framing.open(out.memory, T.Replies);
    for (const reply of m_aReplies) writeComment(out, reply, out.params.numberOfReply(reply));
    closeItem(out.memory, mark);
  },
};

const comment = new ItemList<CCommentData>(
  items,
  [
    text<CCommentData>(T.UserName, 'm_sUserName'),
    text<CCommentData>(T.Initials, 'm_sInitials'),
    text<CCommentData>(T.UserId, 'm_sUserId'),
    text<CCommentData>(T.ProviderId, 'm_sProviderId'),
    moment<CCommentData>(T.Date, 'm_sTime'),
    moment<CCommentData>(T.QVDate, 'm_sQVTime'),
    text<CCommentData>(T.UserData, 'm_sUserData'),
    text<CCommentData>(T.QuoteText, 'm_sQuoteText'),
    text<CCommentData>(T.Text, 'm_sText'),
    flag<CCommentData>(T.Solved, 'm_bSolved'),
    long<CCommentData>(T.DurableId, 'm_nDurableId'),
    replies,
    content,
  ],
  { elsewhere: [T.Id] },
);

function readComments(input: ItemInput, length: number): { number: number; data: CCommentData }[] {
  const { stream } = input;
  const found: { number: number; data: CCommentData }[] = [];
  items.read(stream, length, (item, size) => {
    if (item !== T.Comment) return;
    const start = stream.cur;
    const data = comment.read(input, size, new CCommentData());
    keepItem(data, plainText, bytesOf(data.m_sText));
    stream.Seek2(start);
    let number = -1;
    items.read(stream, size, (part) => {
      if (part === T.Id) number = stream.GetLong();
    });
    found.push({ number, data });
  });
  return found;
}

/** Reads the comments; their marks in the text name them by number. */
export function readCommentsTable(input: ItemInput, length: number, comments: CComments): void {
  for (const { number, data } of readComments(input, length)) {
    const one = new CComment(comments, data);
    comments.Add(one);
    input.result.comments.set(number, one);
  }
}

function writeComment(out: ItemOutput, data: CCommentData, number: number): void {
  const mark = items.open(out.memory, T.Comment);
  items.long(out.memory, T.Id, number);
  comment.write(out, data);
  closeItem(out.memory, mark);
}

/** In the order of their numbers, which is that of their marks in the text. */
export function writeCommentsTable(out: ItemOutput, comments: Pick<CComments, 'GetAllComments'>): void {
  const numbered = Object.values(comments.GetAllComments()).map((one) => ({
    data: one.GetData(),
    number: out.params.commentNumbers(one)[0]!,
  }));
  for (const { data, number } of numbered.sort((one, other) => one.number - other.number))
    writeComment(out, data, number);
}
