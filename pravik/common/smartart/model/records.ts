import { CategoryAttribute, DefinitionChild, TitleAttribute } from '../../base/codes/binary/diagramBinary.ts';
import { given, list, long, nested, text as textKind } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { formatRecord } from '../../format/base/formatRecord.ts';
import { child, DrawingRecord, int32, items, type RecordForm, text } from '../../shapes/binary/DrawingRecord.ts';

// The three definitions of a diagram (its layout, its colours, its styles) say how the data become shapes. Nobody
// changes a part of one: a diagram takes another whole one. So their records have neither ids nor a history.

/** An object that definitions hold and never change. */
export const whole = <T>(): FieldKind<T> => ({
  isPlain: true,
  copy: (value) => value,
  isEqual: Object.is,
  write() {},
  read: () => undefined as T,
});

type Listing<T> = { list: T[] };
export const listItems = <T>(type: number, form: RecordForm<T>) =>
  items<Listing<T>, T>(
    type,
    form,
    (owner) => owner.list,
    (owner, value) => owner.list.push(value),
  );

export class DiagramTitle extends formatRecord({ lang: textKind, val: textKind }) {}
const title = new DrawingRecord<DiagramTitle>(
  () => new DiagramTitle(),
  [text(TitleAttribute.Language, 'lang'), text(TitleAttribute.Text, 'val')],
);

export class DiagramCategory extends formatRecord({ type: textKind, pri: long }) {}
const category = new DrawingRecord<DiagramCategory>(
  () => new DiagramCategory(),
  [text(CategoryAttribute.Type, 'type'), int32(CategoryAttribute.Priority, 'pri')],
);

export class CatLst extends formatRecord({
  list: given(list(nested<DiagramCategory>(() => DiagramCategory)), () => []),
}) {}
const categories = new DrawingRecord<CatLst>(() => new CatLst(), null, [listItems(0, category)]);

/** What every definition says of itself. */
export const definitionFields = {
  title: nested<DiagramTitle>(() => DiagramTitle),
  desc: nested<DiagramTitle>(() => DiagramTitle),
  catLst: nested<CatLst>(() => CatLst),
  minVer: textKind,
  uniqueId: textKind,
};
interface Described {
  title?: DiagramTitle;
  desc?: DiagramTitle;
  catLst?: CatLst;
}
export const definitionChildren = [
  child<Described, DiagramTitle>(DefinitionChild.Title, 'title', title),
  child<Described, DiagramTitle>(DefinitionChild.Description, 'desc', title),
  child<Described, CatLst>(DefinitionChild.Categories, 'catLst', categories),
];
