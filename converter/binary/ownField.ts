import type { Field } from './List.ts';

/** A field with names of our own, which a part declares only if it has any. */
export const ownField = (field: Field): Field => ({
  ...field,
  decode(input, item, length, into) {
    input.prefixes?.add('pf');
    field.decode(input, item, length, into);
  },
});
