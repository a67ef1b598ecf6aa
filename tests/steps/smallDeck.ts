/*
 * Puts together a small deck once, when the module is loaded, so that all who import it share the
 * same result.
 */
import { box, p, slideFile, table } from '../slideFile.ts';

/**
 * With an empty text the box gets that empty text and no paragraph, which is how the layouts below
 * are filled.
 */
const title = (text: string): string => box(text && p(text), { placeholder: '<p:ph type="title"/>' });
const body = (text: string): string =>
  box(text && p(text), { place: [50, 100, 300, 200], placeholder: '<p:ph type="body" idx="1"/>' });

/** Three slides with placeholders, boxes and a table, and two layouts. */
export const smallDeck = slideFile(
  title('Title') + body('') + box(p('one'), { place: [10, 10, 80, 40] }) + box(p('two'), { place: [100, 300, 80, 40] }),
  {
    layout: title('') + body(''),
    otherLayout: title(''),
    others: [
      title('') +
        table('5C22544A-7EE6-4342-B048-85BDC9FD1C3A', [
          ['a', 'b', 'c'],
          ['d', 'e', 'f'],
        ]),
      box(p('three')) + box(p('four')) + box(p('five')),
    ],
  },
);
