import { c_oSerRevision } from '../../common/base/codes/documentBinary.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { ReviewInfo } from '../properties/ReviewInfo.ts';
import type { ItemInput, ItemOutput } from './ItemList.ts';

/** Reads who made a tracked change, and when; what else its record holds goes to the handler. */
export function readReview(
  { stream }: ItemInput,
  length: number,
  handle?: (item: number, length: number) => void,
): ReviewInfo {
  const info = new ReviewInfo();
  items.read(stream, length, (item, size) => {
    if (item === c_oSerRevision.Author) info.UserName = stream.GetString2LE(size);
    else if (item === c_oSerRevision.UserId) info.UserId = stream.GetString2LE(size);
    else if (item === c_oSerRevision.Date) info.DateTime = Date.parse(stream.GetString2LE(size)) || 0;
    else handle?.(item, size);
  });
  return info;
}

export function writeReview({ memory, params }: ItemOutput, info: ReviewInfo | undefined): void {
  items.long(memory, c_oSerRevision.Id, params.trackRevisionId++);
  if (info?.UserName) items.text(memory, c_oSerRevision.Author, info.UserName);
  if (info?.DateTime) items.text(memory, c_oSerRevision.Date, `${new Date(info.DateTime).toISOString().slice(0, 19)}Z`);
  if (info?.UserId) items.text(memory, c_oSerRevision.UserId, info.UserId);
}
