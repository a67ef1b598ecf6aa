import { c_oSerRevision } from '#pravik/common/base/codes/binary/documentBinary.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, type Field, List } from '../../binary/List.ts';
import type { Decoder } from '../../binary/state.ts';
import { long, text } from '../../xml/scalars.ts';
import type { XmlElement } from '../../xml/XmlElement.ts';
import type { DocumentDecoder } from '../state.ts';

const who = [
  attribute('w:id', c_oSerRevision.Id, long),
  attribute('w:author', c_oSerRevision.Author, text),
  attribute('w:date', c_oSerRevision.Date, text),
  attribute('w15:userId', c_oSerRevision.UserId, text),
];

/** Files must name an author, whoever it was. */
export class Authored extends List {
  override decode(input: Decoder, length: number, into: XmlElement): void {
    super.decode(input, length, into);
    if (into.get('w:author') === undefined) into.set('w:author', '');
    (input as Partial<DocumentDecoder>).sign?.(into);
  }
}

/** The record of a tracked change, with what it holds. */
export const revision = (...payload: readonly Field[]): List => new Authored(items, [...who, ...payload]);

/** A change of which files tell no author. */
export const anonymous = (...payload: readonly Field[]): List => new List(items, [...who.slice(0, 1), ...payload]);

/** A tracked change that is told by its place alone. */
export const plainRevision = revision();
