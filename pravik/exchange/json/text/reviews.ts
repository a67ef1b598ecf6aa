/*
 * Codecs that turn review types and ReviewInfo records into JSON and back; a record may hold an
 * earlier one, so reviewInfo refers to itself through later.
 */
import {
  c_oKweRevisionsMove,
  reviewtype_Add,
  reviewtype_Common,
  reviewtype_Remove,
} from '../../../common/base/codes/textFormatting.ts';
import { ReviewInfo } from '../../../common/formatting/ReviewInfo.ts';
import { type Codec, later, type NodeCodec, node, number, rowsOf, text, words } from '../base/node.ts';

// Who made a tracked change, and what it was.

export const reviewTypes = words({ common: reviewtype_Common, remove: reviewtype_Remove, add: reviewtype_Add });

const moves = words({
  noMove: c_oKweRevisionsMove.NoMove,
  moveTo: c_oKweRevisionsMove.MoveTo,
  moveFrom: c_oKweRevisionsMove.MoveFrom,
});
const info = rowsOf<ReviewInfo>();
export const reviewInfo: NodeCodec<ReviewInfo> = node<ReviewInfo>(
  () => new ReviewInfo(),
  [
    info('userId', 'UserId', text),
    info('author', 'UserName', text),
    info('date', 'DateTime', number),
    info('moveType', 'MoveType', moves as Codec<number>),
    // The record of what was done before has its own type; readers take it from there.
    {
      key: 'prevType',
      // Without an earlier record this gives -1, otherwise the word for that record's move.
      write: ({ PrevInfo }, writer) => (PrevInfo && moves.write(PrevInfo.MoveType, writer)) ?? -1,
      read() {},
    },
    info('prevReviewType', 'PrevType', reviewTypes as Codec<number>),
    {
      ...info(
        'prevInfo',
        'PrevInfo',
        later(() => reviewInfo),
      ),
      // The earlier record gets its type from PrevType of the outer one, so the prevReviewType row
      // has to stay ahead of this one. Common is used when no type was read.
      read(json, into, reader) {
        into.PrevInfo = reviewInfo.read(json, reader);
        into.PrevInfo?.setType(into.PrevType ?? reviewtype_Common);
      },
    },
  ],
);
