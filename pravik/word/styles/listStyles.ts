import { c_oKweNumberingLevel } from '../../common/base/codes/numberingFormats.ts';
import { TwipsToMM } from '../../common/base/units.ts';
import type { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import { CNumberingLvl } from '../numbering/CNumberingLvl.ts';
import type { CStyle } from './CStyle.ts';
import type { CStyles } from './CStyles.ts';

const listStyle = /^List (Bullet|Number)(?: ([2-5]))?$/i;

/** In twips: the room for a label, and how far each further style of a kind is indented. */
const labelWidth = 360;
const step = 283;

export const isListStyle = (style: CStyle): boolean => listStyle.test(style.Name ?? '');

/** Puts a built-in list style into a list: the one that it had, or one of its own. */
export function giveList(styles: CStyles, style: CStyle, known?: NumPr): void {
  const [, kind, depth = '1'] = listStyle.exec(style.Name ?? '') ?? [];
  if (!kind) return;
  if (known?.IsValid()) {
    style.SetNumPr(known.NumId!, known.Lvl);
    return;
  }
  const num = styles.LogicDocument?.GetNumbering()?.CreateNum();
  if (!num) return;
  const { Bullet, DecimalDot_Right } = c_oKweNumberingLevel;
  const level = new CNumberingLvl();
  level.SetByType(kind.toLowerCase() === 'bullet' ? Bullet : DecimalDot_Right, 0);
  level.ParaPr.Ind.Left = TwipsToMM(labelWidth + step * (Number(depth) - 1));
  level.ParaPr.Ind.FirstLine = TwipsToMM(-labelWidth);
  level.SetPStyle(style.Id);
  num.SetLvl(level, 0);
  style.SetNumPr(num.Id, 0);
}
