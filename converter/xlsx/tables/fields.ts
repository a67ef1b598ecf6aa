import { attribute, content, type Field, group, type List, placesOf, value } from '../../binary/List.ts';
import type { Body } from '../../binary/state.ts';
import type { Scalar } from '../../xml/scalars.ts';

// What the lists of spreadsheets have in common: most of their elements say everything in attributes, and most items are
// named like the attribute, with a capital letter.

/** The fields of attributes that are named like their items. */
export const attributesOf = <Name extends string>(
  types: Readonly<Record<Name, number>>,
  kinds: Readonly<{ [Key in NoInfer<Name>]?: Scalar }>,
): Field[] =>
  Object.entries<Scalar | undefined>(kinds).map(([name, scalar]) =>
    attribute(name[0]!.toLowerCase() + name.slice(1), types[name as Name], scalar!),
  );

/** A child whose value is its only attribute. */
export const val = (name: string, item: number, scalar: Scalar): Field => value(name, item, scalar, 'val');

/** Children that stand in an item of their own, which is left out where there are none. */
export const gathered = (item: number, list: List): Field[] => [...placesOf(...list.elements), content(item, list)];

/** The letters of the element itself. */
export const ownLetters = (item: number): Field => ({
  items: [item],
  encode: (out, framing, from) => framing.text(out.memory, item, from.text),
  decode(input, _item, length, into) {
    into.text = input.stream.GetString2LE(length);
  },
});

/** Children that stand within another element in files, and in the list itself in the binary. */
export const bracket = (holder: string, name: string, item: number, body: Body): Field => {
  const { encode, decode } = group(name, item, body);
  return {
    items: [item],
    elements: [holder],
    encode(out, framing, from) {
      for (const child of from.children) if (child.name === name) encode(out, framing, child);
    },
    decode: (input, type, length, into) => decode(input, type, length, into.obtain(holder)),
  };
};
