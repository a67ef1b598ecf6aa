import { c_oSer_DrawingType } from '#pravik/common/base/codes/binary/spreadsheetDrawings.ts';
import {
  ControlChecked,
  ControlDropStyle,
  ControlEditValidation,
  ControlKind,
  ControlSelection,
  ControlTextHAlign,
  ControlTextVAlign,
  c_oSerControlTypes as T,
} from '#pravik/common/base/codes/binary/spreadsheetSheet.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, group, List, value } from '../../binary/List.ts';
import { drawingIn } from '../../drawingml/shapeTree.ts';
import { choice, long, onOff, text, unsigned } from '../../xml/scalars.ts';
import { escapedText } from '../strings.ts';
import { anchorPlace, sheetDrawings } from './drawings.ts';
import { attributesOf } from './fields.ts';

/** A form control: one element with what a file tells of it in the sheet, in a drawing and in a part of its own. */
export const control = new List(items, [
  ...attributesOf(T, {
    Name: escapedText,
    AltText: escapedText,
    AutoFill: onOff,
    AutoLine: onOff,
    AutoPict: onOff,
    Cf: text,
    Dde: onOff,
    DefaultSize: onOff,
    Disabled: onOff,
    LinkedCell: text,
    ListFillRange: text,
    Locked: onOff,
    Macro: text,
    Print: onOff,
    RecalcAlways: onOff,
    UiObject: onOff,
    ObjectType: choice(ControlKind),
    Checked: choice(ControlChecked),
    Colored: onOff,
    DropLines: unsigned,
    DropStyle: choice(ControlDropStyle),
    Dx: unsigned,
    EditVal: choice(ControlEditValidation),
    FirstButton: onOff,
    FmlaGroup: text,
    FmlaLink: text,
    FmlaRange: text,
    FmlaTxbx: text,
    Horiz: onOff,
    Inc: unsigned,
    JustLastX: onOff,
    LockText: onOff,
    Max: unsigned,
    Min: unsigned,
    MultiLine: onOff,
    MultiSel: text,
    NoThreeD: onOff,
    NoThreeD2: onOff,
    Page: unsigned,
    PasswordEdit: onOff,
    Sel: unsigned,
    TextHAlign: choice(ControlTextHAlign),
    TextVAlign: choice(ControlTextVAlign),
    Val: long,
    VerticalBar: onOff,
    WidthMin: unsigned,
    Place: unsigned,
  }),
  attribute(['seltype', 'selType'], T.SelType, choice(ControlSelection)),
  group('x14:itemLst', T.ItemLst, new List(items, [value('x14:item', T.Item, escapedText, 'val')], true)),
  group('anchor', T.ControlAnchor, anchorPlace),
  group('shape', T.Shape, new List(items, [drawingIn(c_oSer_DrawingType.pptxDrawing, sheetDrawings)])),
]);
