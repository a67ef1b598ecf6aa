/*
 * Describes a history-recorded object with shape properties, body properties, a list style and a
 * style, each field tied to its own history code. A theme holds up to three of them, as spDef,
 * lnDef and txDef, and copies them along with itself.
 */
import {
  historyitem_DefaultShapeDefinition_SetBodyPr,
  historyitem_DefaultShapeDefinition_SetLstStyle,
  historyitem_DefaultShapeDefinition_SetSpPr,
  historyitem_DefaultShapeDefinition_SetStyle,
} from '../../base/codes/historyItems.ts';
import { historyitem_type_DefaultShapeDefinition } from '../../base/codes/objectTypes.ts';
import { registerObjectClass } from '../../base/ids/objectClasses.ts';
import { formatObject, ownedObject, recorded } from '../base/formatObject.ts';
import type { CShapeStyle } from '../shape/CShapeStyle.ts';
import type { CSpPr } from '../shape/CSpPr.ts';
import { bodyPr } from '../text/CBodyPr.ts';
import { textListStyle } from '../text/TextListStyle.ts';

/** What new shapes, lines or text boxes of a theme start with. */
export class DefaultShapeDefinition extends formatObject(historyitem_type_DefaultShapeDefinition, {
  spPr: recorded(historyitem_DefaultShapeDefinition_SetSpPr, ownedObject<CSpPr>()),
  bodyPr: recorded(historyitem_DefaultShapeDefinition_SetBodyPr, bodyPr),
  lstStyle: recorded(historyitem_DefaultShapeDefinition_SetLstStyle, textListStyle),
  style: recorded(historyitem_DefaultShapeDefinition_SetStyle, ownedObject<CShapeStyle>()),
}) {}
// Ties the type code to a factory that takes no arguments, so a new instance starts out without
// values and has its fields set afterwards.
registerObjectClass(historyitem_type_DefaultShapeDefinition, () => new DefaultShapeDefinition());
