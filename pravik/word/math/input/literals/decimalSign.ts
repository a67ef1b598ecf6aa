import { g_oDefaultCultureInfo } from '../../../../common/numbers/culture.ts';

/** Whether a sign between two digits makes one number of them: the point, and the comma where people write "0,5". */
export const isDecimalSign = (sign: string | undefined): boolean =>
  sign === '.' || (sign === ',' && g_oDefaultCultureInfo.NumberDecimalSeparator === ',');
