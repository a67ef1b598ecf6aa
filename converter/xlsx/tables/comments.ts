/*
 * Maps the comment of a cell to binary items and back, by nested lists that pair each attribute or
 * child element with its item number. The outermost list is framed with `properties`, the lists
 * inside it with `items`. A comment holds its place by row and column, its data with their
 * replies, and a thread with mentions.
 */
import {
  c_oSer_Comments,
  c_oSer_CommentData as Data,
  c_oSer_ThreadedComment as Thread,
} from '#pravik/common/base/codes/binary/spreadsheetSheet.ts';
import { items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, group, List } from '../../binary/List.ts';
import { onOff, text, unsigned } from '../../xml/scalars.ts';
import { attributesOf } from './fields.ts';

// Comments on cells. Files have them in several parts: the lists here read one element for each, with all that is known.

const commentData: List = new List(items, [
  ...attributesOf(Data, {
    Text: text,
    Time: text,
    QVTime: text,
    UserId: text,
    UserName: text,
    UserData: text,
    QuoteText: text,
    Solved: onOff,
    Document: onOff,
    Guid: text,
  }),
  group('replies', Data.Replies, () => replies),
]);
/**
 * A reply has the data of a comment, so replies can nest. The two lists name each other, which is
 * why commentData reaches this one through a function.
 */
const replies: List = new List(items, [group('reply', Data.Reply, commentData)], true);

const mention = new List(items, [
  attribute('mentionpersonId', Thread.mentionpersonId, text),
  attribute('mentionId', Thread.mentionId, text),
  attribute('startIndex', Thread.startIndex, unsigned),
  attribute('length', Thread.length, unsigned),
]);
/**
 * The function for `reply` puts off the lookup of `thread`, which has no value yet while its own
 * list is being built.
 */
const thread: List = new List(items, [
  attribute('dT', Thread.dT, text),
  attribute('personId', Thread.personId, text),
  attribute('id', Thread.id, text),
  attribute('done', Thread.done, onOff),
  attribute('text', Thread.text, text),
  group('mention', Thread.mention, mention),
  group('reply', Thread.reply, () => thread),
]);

export const comment = new List(properties, [
  attribute('row', c_oSer_Comments.Row, unsigned),
  attribute('col', c_oSer_Comments.Col, unsigned),
  group(
    'datas',
    c_oSer_Comments.CommentDatas,
    new List(items, [group('data', c_oSer_Comments.CommentData, commentData)], true),
  ),
  group('thread', c_oSer_Comments.ThreadedComment, thread),
]);
