/*
 * Reads a shape's text back into the record that the interface shows for a text watermark. The
 * rotation goes in first; then come the text, size, font and colour as they are calculated for the
 * whole content. If the letters have a fill, its colour replaces the plain one, and only then is
 * an opacity put. A shape without content gives a record with just the type, the rotation and an
 * empty look.
 */
import { kwe_CTextFontFamily, kwe_CTextPr } from '../../../word/interface/textRecords.ts';
import { fontslot_ASCII } from '../../base/codes/fontSlots.ts';
import { methodsOf } from '../../base/methods.ts';
import { CSolidFill } from '../../format/fills/fillKinds.ts';
import {
  automaticSize,
  CKweWatermarkProperties,
  c_oKweWatermarkType,
} from '../../format/interface/CKweWatermarkProperties.ts';
import { CreateKweColor, CreateKweColorCustom } from '../../format/interface/kwe_CColor.ts';
import { normalizeRotate } from '../../format/shape/rotation.ts';
import type { CShape } from './CShape.ts';

/** Smaller letters, and those between two whole sizes, were made to fit the page. */
const leastSize = 36;
const opaque = 255;

export const shapeWatermark = methodsOf<CShape>()({
  /** What the interface shows of letters that are the watermark of a text document. */
  getWatermarkProps(): CKweWatermarkProperties {
    const record = new CKweWatermarkProperties();
    const look = new kwe_CTextPr();
    record.put_Type(c_oKweWatermarkType.Text);
    record.setXfrmRot(normalizeRotate(this.spPr?.xfrm?.rot ?? 0));
    record.put_TextPr(look);
    const content = this.getDocContent();
    if (!content) return record;
    const none = { ParaSeparator: '', NewLineSeparator: '', TableCellSeparator: '', TableRowSeparator: '' };
    // The flag stays set on the content until it is cleared, so it is on for this one query only.
    content.SetApplyToAll(true);
    const textPr = content.GetCalculatedTextPr();
    content.SetApplyToAll(false);
    record.put_Text(content.GetText(none));
    const { FontSize = 0, Bold, Italic, Color } = textPr ?? {};
    const font = textPr?.GetFontFamily(fontslot_ASCII);
    Object.assign(look, { Bold, Italic });
    // 54 is shown as 54, but 28 and 40.5 are shown as automatic, and so is a missing size, which
    // counts as 0.
    look.put_FontSize(Number.isInteger(FontSize) && FontSize >= leastSize ? FontSize : automaticSize);
    if (font) look.put_FontFamily(Object.assign(new kwe_CTextFontFamily(), { Name: font }));
    if (Color) look.put_Color(CreateKweColorCustom(Color.r, Color.g, Color.b, Color.Auto));
    const fill = textPr?.TextFill;
    if (!fill) return record;
    // Resolves the fill against the theme and the colour map before its RGBA value is read.
    fill.check(this.Get_Theme(), this.Get_ColorMap());
    const { R, G, B } = fill.getRGBAColor();
    const plain = fill.fill instanceof CSolidFill ? fill.fill.color : null;
    look.put_Color(plain ? CreateKweColor(plain) : CreateKweColorCustom(R, G, B));
    record.put_Opacity(fill.transparent ?? opaque);
    return record;
  },
});
