import { iconSetNames } from '#pravik/common/base/codes/binary/spreadsheetRules.ts';
import { choice } from '../../xml/scalars.ts';

/** The icons by which rules mark cells, and by which filters and sorting find them again. */
export const iconSets = choice(iconSetNames);
