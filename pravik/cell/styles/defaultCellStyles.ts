/*
 * Builds the list of built-in cell styles from a table of short format texts. Each text goes
 * through `formatOfText`, and the result is completed from `g_oDefaultFormat`, whose parts must
 * already be those of the workbook at hand. `resetDefaultFormat` puts new parts there, so styles
 * made before a reset keep the old ones.
 */
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import { CCellStyle } from './CCellStyles.ts';
import { g_oDefaultFormat } from './defaultFormat.ts';
import { formatOfText } from './formatText.ts';

/** The named styles that every workbook offers: the number that files know them by, the name, the format. */
const styles: readonly (readonly [id: number, name: string, format: string])[] = [
  [0, 'Normal', ''],
  [28, 'Neutral', 'color #9c5700, fill #ffeb9c'],
  [27, 'Bad', 'color #9c0006, fill #ffc7ce'],
  [26, 'Good', 'color #006100, fill #c6efce'],
  [20, 'Input', 'color #3f3f76, fill #ffcc99, outline thin #7f7f7f'],
  [21, 'Output', 'bold, color #3f3f3f, fill #f2f2f2, outline thin #3f3f3f'],
  [22, 'Calculation', 'bold, color #fa7d00, fill #f2f2f2, outline thin #7f7f7f'],
  [23, 'Check Cell', 'bold, color 0, fill #a5a5a5, outline double #3f3f3f'],
  [53, 'Explanatory Text', 'italic, color #7f7f7f'],
  [10, 'Note', 'fill #ffffcc, outline thin #b2b2b2'],
  [24, 'Linked Cell', 'color #fa7d00, bottom double #ff8001'],
  [11, 'Warning Text', 'color #ff0000'],
  [16, 'Heading 1', 'bold, size 15, color 3, bottom thick 4'],
  [17, 'Heading 2', 'bold, size 13, color 3, bottom thick 4+50'],
  [18, 'Heading 3', 'bold, size 11, color 3, bottom medium 4+40'],
  [19, 'Heading 4', 'bold, size 11, color 3'],
  [15, 'Title', 'major, size 18, color 3'],
  [25, 'Total', 'bold, color 1, top thin 4, bottom double 4'],
  ...[0, 1, 2, 3, 4, 5].flatMap((place): (readonly [number, string, string])[] => {
    // Each accent takes four ids in a row. Place 2 gives Accent3 with ids 37 to 40 and theme
    // colour 6; the last id is 52, just below the 53 of Explanatory Text.
    const accent = `Accent${place + 1}`;
    const id = 29 + place * 4;
    const theme = 4 + place;
    return [
      [id, accent, `color 0, fill ${theme}`],
      [id + 1, `20% - ${accent}`, `color 1, fill ${theme}+80`],
      [id + 2, `40% - ${accent}`, `color 1, fill ${theme}+60`],
      [id + 3, `60% - ${accent}`, `color 1, fill ${theme}+40`],
    ];
  }),
  [3, 'Comma', 'num 43'],
  [6, 'Comma [0]', 'num 41'],
  [4, 'Currency', 'num 44'],
  [7, 'Currency [0]', 'num 42'],
  [5, 'Percent', 'num 9'],
  [8, 'Hyperlink', 'underline, color 10'],
  [9, 'Followed Hyperlink', 'underline, color 11'],
];

/** Links bring their styles along: nobody chooses them. */
const hidden: readonly number[] = [8, 9];

export function makeDefaultCellStyles(theme: CTheme | null): CCellStyle[] {
  return styles.map(([id, name, text]) => {
    const style = new CCellStyle();
    const xfs = formatOfText(text);
    const isNormal = id === 0;
    // Normal shares the very objects of the default format instead of copies, so changing one in
    // place changes the other.
    if (isNormal) {
      xfs.font = g_oDefaultFormat.Font;
      xfs.fill = g_oDefaultFormat.Fill;
      xfs.border = g_oDefaultFormat.Border;
      xfs.num = g_oDefaultFormat.Num;
    } else if (xfs.font) {
      // A style has a whole font: what its text leaves out is as usual.
      xfs.font.checkSchemeFont(theme);
      xfs.font = xfs.font.merge(g_oDefaultFormat.Font);
    }
    style.BuiltinId = id;
    style.Name = name;
    // `|| null` turns false into null, so the field holds true or null.
    style.Hidden = hidden.includes(id) || null;
    style.xfs = xfs;
    // These flags must be set after the parts are final: Normal gets its four parts in the branch
    // above, while a text such as 'num 43' sets the number format alone.
    style.ApplyFont = xfs.font !== null;
    style.ApplyFill = xfs.fill !== null;
    style.ApplyBorder = xfs.border !== null;
    style.ApplyNumberFormat = xfs.num !== null;
    return style;
  });
}
