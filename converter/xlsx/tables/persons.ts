import { c_oSer_Person as T } from '#pravik/common/base/codes/binary/spreadsheetBinary.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, group, List } from '../../binary/List.ts';
import { text } from '../../xml/scalars.ts';

/** The people who answer each other in comments. */
export const persons = new List(
  items,
  [
    group(
      'tc:person',
      T.person,
      new List(items, [
        attribute('displayName', T.displayName, text),
        attribute('id', T.id, text),
        attribute('userId', T.userId, text),
        attribute('providerId', T.providerId, text),
      ]),
    ),
  ],
  true,
);
