import type { CParagraphContentBase } from '../../../word/paragraph/items/CParagraphContentBase.ts';

/** What becomes of the items of a paragraph on their way into text of another kind, by their `para_` numbers. */
export type ItemRules = Readonly<
  Record<number, ((item: never) => readonly CParagraphContentBase[] | undefined) | undefined>
>;

/** Kinds without a rule have no place in the other text: they are left out here, and nowhere else. */
export function convertItems(items: readonly CParagraphContentBase[], rules: ItemRules): CParagraphContentBase[] {
  return items.flatMap((item) => rules[item.Type]?.(item as never) ?? []);
}
