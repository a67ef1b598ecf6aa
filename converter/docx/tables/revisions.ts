import { c_oSerRevision } from '#pravik/common/base/codes/documentBinary.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, type Field, List } from '../../binary/List.ts';
import { long, text } from '../../xml/scalars.ts';

const who = [
  attribute('w:id', c_oSerRevision.Id, long),
  attribute('w:author', c_oSerRevision.Author, text),
  attribute('w:date', c_oSerRevision.Date, text),
  attribute('w15:userId', c_oSerRevision.UserId, text),
];

/** The record of a tracked change, with what it holds. */
export const revision = (...payload: readonly Field[]): List => new List(items, [...who, ...payload]);

/** A tracked change that is told by its place alone. */
export const plainRevision = revision();
