/*
 * Pairs three codes for the reach of a change with their captions, in the order in which the page
 * dialogs offer them.
 */
import { c_oKweSectionApplyType } from '#pravik/common/base/codes/binary/documentProperties.ts';
import type { Choice } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import { pageTexts as t } from './texts.ts';

const { Current, ToEnd, All } = c_oKweSectionApplyType;

/** The sections that a dialog changes. */
export const choiceOfSections: readonly Choice<number>[] = [
  [Current, t.textThisSection],
  [ToEnd, t.textFromHere],
  [All, t.textWholeDocument],
];
