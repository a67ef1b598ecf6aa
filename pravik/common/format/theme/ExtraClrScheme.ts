import {
  historyitem_ExtraClrScheme_SetClrMap,
  historyitem_ExtraClrScheme_SetClrScheme,
} from '../../base/codes/historyItems.ts';
import { historyitem_type_ExtraClrScheme } from '../../base/codes/objectTypes.ts';
import { registerObjectClass } from '../../base/ids/objectClasses.ts';
import { formatObject, ownedObject, recorded } from '../base/formatObject.ts';
import type { ClrMap } from '../colors/ClrMap.ts';
import { clrScheme } from './ClrScheme.ts';

/** A colour scheme that is kept with a theme, so that one can return to it. */
export class ExtraClrScheme extends formatObject(historyitem_type_ExtraClrScheme, {
  clrScheme: recorded(historyitem_ExtraClrScheme_SetClrScheme, clrScheme),
  clrMap: recorded(historyitem_ExtraClrScheme_SetClrMap, ownedObject<ClrMap>()),
}) {}
registerObjectClass(historyitem_type_ExtraClrScheme, () => new ExtraClrScheme());
