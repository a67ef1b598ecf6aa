import { border_Single } from '../../common/base/codes/borders.ts';
import { align_Justify, align_Left } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { CDocumentColor, CDocumentColorA } from '../../common/formatting/CDocumentColor.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { ParagraphContentDrawState } from '../paragraph/drawing/ParagraphContentDrawState.ts';
import type { ParagraphHighlightDrawState } from '../paragraph/drawing/ParagraphHighlightDrawState.ts';
import { containerLayout } from '../paragraph/items/containerLayout.ts';
import { printedField } from './printedField.ts';

/** What must be filled in before the document can be sent. */
const missingGround = CDocumentColorA.fromObjectRgb({ r: 255, g: 222, b: 222 });
const missingBorder = new CDocumentBorder();
missingBorder.Value = border_Single;
missingBorder.Color = new CDocumentColor(200, 30, 30);

/** Of fields in the midst of a text, in millimetres. */
const moreHeight = 0.4;

/** The ground of forms and controls, and the lines around them. */
export const formDrawing = methodsOf<CInlineLevelSdt>()({
  Draw_HighLights(state: ParagraphHighlightDrawState): void {
    const bounds = this.GetRangeBounds(state.Line, state.Range);
    const ground = bounds && this.getGround(!state.Graphics.isPdf() && !state.Graphics.isPrintMode);
    if (ground) {
      const { r, g, b, a } = ground;
      const frame = this.GetFixedFormBounds();
      const { X, W } = frame ?? bounds;
      const [top, bottom] = frame ? [frame.Y, frame.Y + frame.H] : [state.Y0, state.Y1];
      state.Forms.addWithAlpha(top, bottom, X, X + W, 0, r, g, b, a);
    }
    containerLayout.Draw_HighLights.call(this, state);
  },

  Draw_Elements(state: ParagraphContentDrawState): void {
    if (state.Graphics.AddField) this.addPrintedField(state);
    containerLayout.Draw_Elements.call(this, state);
  },

  /** What is made here to be filled in, readers of the PDF fill in, too. What is filled in here stays as it is. */
  addPrintedField({ Graphics: graphics, Line, Range }: ParagraphContentDrawState): void {
    if (this.GetLogicDocument()?.IsFillingFormMode?.() !== false) return;
    const frame = this.GetFixedFormBounds();
    const [first, ...others] = this.getBoundsInOrder();
    // A field is one rectangle: a text that goes on in another line is none.
    if (!first || first !== this.GetRangeBounds(Line, Range) || (!frame && others.length > 0)) return;
    const field = printedField(this);
    if (!field) return;
    const { X: x, Y: y, W, H: h } = frame ?? first;
    // Letters with cells of their own stay in these.
    const isWhole = frame || field.kind === 'box' || field.kind === 'radio' || (field.isComb && field.maxLength);
    const w = isWhole ? W : Math.max(W, this.roomFrom(x, Line, Range, W));
    const letters: CRunElementBase[] = [];
    this.CheckRunContent((run) => {
      letters.push(...run.Content);
      return false;
    });
    // What is filled in may have higher letters.
    const more = frame ? 0 : moreHeight;
    graphics.AddField?.(field, { x, y: y - more, w, h: h + more }, letters);
  },

  /** A short prompt at the end of a line leaves more room for an answer than it takes. */
  roomFrom(x: number, line: number, range: number, width: number): number {
    const { Lines } = this.Paragraph!;
    const { XVisible, XEnd, W } = Lines[line]!.Ranges[range]!;
    const { Jc, Bidi } = this.Paragraph!.Get_CompiledPr2(false).ParaPr;
    const isOpen = !Bidi && (Jc === align_Left || Jc === align_Justify) && x + width > XVisible + W - 0.1;
    return isOpen ? XEnd - x : 0;
  },

  /** Its own colour, which belongs to the document; without one, on the screen, that which shows where something is to be filled in. */
  getGround(isOnScreen: boolean): CDocumentColorA | null {
    const document = this.GetLogicDocument();
    if (isOnScreen && this.isMissing()) return missingGround;
    const shading = this.GetFormPr()?.Shd;
    const own = this.Paragraph && shading?.GetSimpleColor(this.Paragraph.Get_Theme(), this.Paragraph.Get_ColorMap());
    if (own) return CDocumentColorA.fromObjectRgb(own);
    const chosen = this.getShdColor();
    if (chosen) return chosen;
    const isWanted = document?.ForceDrawFormHighlight;
    if (!document || !isOnScreen || isWanted === false) return null;
    // A picture covers its ground.
    if (this.IsForm() && this.IsPicture()) return null;
    if (this.IsForm()) {
      const color = this.GetFormHighlightColor(document.GetSpecialFormsHighlight?.() ?? null);
      return color && CDocumentColorA.fromObjectRgb(color);
    }
    const usual = (isWanted ?? document.GetSdtGlobalShowHighlight?.()) ? document.GetSdtGlobalColor?.() : null;
    return usual ? CDocumentColorA.fromObjectRgb(usual) : null;
  },

  /** The form has kept the document from being sent, and would do so again. */
  isMissing(): boolean {
    const isNoted = this.GetLogicDocument()?.missingForms?.has(this) === true;
    return isNoted && (!this.IsFormFilled() || this.hasWrongFormat());
  },

  /** The line around the form, or around its cells. */
  getFormBorder(isOnScreen: boolean): CDocumentBorder | null {
    if (isOnScreen && this.isMissing()) return missingBorder;
    const settings = this.GetTextFormPr();
    const comb = this.IsTextForm() && settings?.IsComb() ? settings.CombBorder : undefined;
    const border = comb ?? this.GetFormPr()?.Border;
    return border && !border.IsNone() ? border : null;
  },
});
