/*
 * Pairs each border line's caption with its number: the keys of the text table are looked up in
 * borderKinds, and the position found there becomes the value of the choice.
 */
import { borderKinds } from '#pravik/common/base/codes/binary/documentProperties.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import type { Choice } from '../../../../common/main/lib/view/FieldsDialog.ts';

/**
 * A key must also be a name in borderKinds; otherwise indexOf gives -1, and the cast below hides
 * that from the compiler.
 */
const t = texts('DE.Views.BorderLines', {
  single: 'Single',
  double: 'Double',
  triple: 'Triple',
  dotted: 'Dotted',
  dashed: 'Dashed',
  dotDash: 'Dashes and dots',
  dotDotDash: 'Dashes and two dots each',
  thinThickSmallGap: 'Thin and thick',
  thickThinSmallGap: 'Thick and thin',
  wave: 'Wave',
  doubleWave: 'Double wave',
});
type LineName = keyof typeof t & (typeof borderKinds)[number];

/** The kinds of lines that borders can be made of. */
export const borderLines: readonly Choice<number>[] = (Object.keys(t) as LineName[]).map((name) => [
  borderKinds.indexOf(name),
  t[name],
]);
