import {
  historyitem_DefaultShapeDefinition_SetBodyPr,
  historyitem_DefaultShapeDefinition_SetLstStyle,
  historyitem_DefaultShapeDefinition_SetSpPr,
  historyitem_DefaultShapeDefinition_SetStyle,
} from '../../base/codes/historyItems.ts';
import { historyitem_type_DefaultShapeDefinition } from '../../base/codes/objectTypes.ts';
import type { CBaseFormatObject } from '../base/CBaseObject.ts';
import { formatObject, ownedObject, recorded } from '../base/formatObject.ts';
import { upperRecord } from '../base/upperRecord.ts';

/** What new shapes, lines or text boxes of a theme start with. */
export class DefaultShapeDefinition extends formatObject(historyitem_type_DefaultShapeDefinition, {
  spPr: recorded(historyitem_DefaultShapeDefinition_SetSpPr, ownedObject<CBaseFormatObject>()),
  bodyPr: recorded(historyitem_DefaultShapeDefinition_SetBodyPr, upperRecord('CBodyPr')),
  lstStyle: recorded(historyitem_DefaultShapeDefinition_SetLstStyle, upperRecord('TextListStyle')),
  style: recorded(historyitem_DefaultShapeDefinition_SetStyle, ownedObject<CBaseFormatObject>()),
}) {}
