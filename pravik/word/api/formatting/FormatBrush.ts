import { c_oKweFormatPainterState } from '../../../common/base/codes/formatPainter.ts';
import type { CTextFormattingPasteData } from '../../../common/formatting/text/CTextFormattingPasteData.ts';
import type { HighLight } from '../../../common/formatting/text/CTextPr.ts';
import { CDrawingFormattingPasteData } from '../../../common/interaction/commands/CDrawingFormattingPasteData.ts';
import type { CGraphicObjectBase } from '../../../common/shapes/objects/CGraphicObjectBase.ts';
import { textsOf } from '../../../common/shapes/objects/text/drawingTexts.ts';
import { g_mouse_button_right } from '../../../common/view/pointer/events.ts';
import { global_mouseEvent } from '../../../common/view/pointer/mouse.ts';
import type { CDocument } from '../../document/CDocument.ts';

interface BrushOwner {
  readonly logicDocument: CDocument | null;
  sendEvent(name: string, ...args: unknown[]): void;
  kwe_registerCallback(name: string, handler: () => void): void;
}

/** Of a text, or the look of a drawing. */
export type PickedFormatting = CTextFormattingPasteData | CDrawingFormattingPasteData;

/** Formatting on the pointer: it goes to the text, or to the drawing, that is selected next. */
export class FormatBrush {
  private state: number = c_oKweFormatPainterState.kOff;
  private formatting: PickedFormatting | null = null;
  private copied: PickedFormatting | null = null;
  /** The colour of the marker, while it is in the hand. */
  private marker: HighLight | null = null;

  constructor(private readonly api: BrushOwner) {
    api.kwe_registerCallback('kwe_onSelectionEnd', () => {
      // Who asks for a menu means no formatting.
      if (global_mouseEvent.Button !== g_mouse_button_right) this.apply();
    });
  }

  private get selected(): CDocument | null {
    const document = this.api.logicDocument;
    return document?.IsSelectionUse() && !document.IsSelectionEmpty() ? document : null;
  }

  /** The document while drawings with a text are selected, and no place in that. */
  private get withDrawings(): CDocument | null {
    const document = this.api.logicDocument;
    const controller = document?.getGraphicController(document.CurPage);
    if (!controller || controller.getTargetDocContent()) return null;
    return textsOf(controller.getSelectedArray()).next().done ? null : document;
  }

  protected pick(): PickedFormatting | null {
    return this.api.logicDocument?.onTarget('GetFormattingPasteData') ?? null;
  }
  /** Picks the formatting at the cursor up, or drops it. */
  setPainter(state: number): void {
    const { kOff } = c_oKweFormatPainterState;
    this.formatting = state === kOff ? null : this.pick();
    // Several drawings have no look to pick up.
    this.state = this.formatting ? state : kOff;
    if (this.formatting) this.setMarker(null);
    this.api.sendEvent('kwe_onPaintFormatChanged', this.state);
  }

  get isMarking(): boolean {
    return this.marker !== null;
  }

  /** Marks what is selected, also all text of drawings; with nothing selected, the marker waits for text. */
  setMarker(color: HighLight | null): void {
    const document = color === null ? null : (this.selected ?? this.withDrawings);
    document?.FormatText({ HighLight: color! });
    this.marker = document ? null : color;
    this.api.sendEvent('kwe_onMarkerFormatChanged', this.marker !== null);
  }

  /** Keeps the formatting at the cursor, for texts that are selected later. */
  copy(): void {
    this.copied = this.pick();
  }
  paste(): void {
    if (this.copied) this.api.logicDocument?.ApplyFormatting(this.copied);
  }

  /** The look of a drawing that waits for others. */
  getDrawingLook(): CGraphicObjectBase | null {
    return this.formatting instanceof CDrawingFormattingPasteData ? this.formatting.getDocData() : null;
  }
  /** Somebody has got the formatting: unless it was picked up for several, that was all. */
  onUsed(): void {
    if (this.state === c_oKweFormatPainterState.kOn) this.setPainter(c_oKweFormatPainterState.kOff);
  }

  /** A click takes no letters: the paragraph gets all of the look. */
  private applyToParagraph(): void {
    const document = this.api.logicDocument;
    const { formatting } = this;
    if (!document || !formatting || this.getDrawingLook() || document.IsSelectionUse()) return;
    const paragraph = document.GetCurrentParagraph(true);
    if (!paragraph) return;
    document.isToolUsed = true;
    paragraph.SetApplyToAll(true);
    try {
      document.ApplyFormatting(formatting);
    } finally {
      paragraph.SetApplyToAll(false);
      document.isToolUsed = false;
    }
    this.onUsed();
  }

  private apply(): void {
    const document = this.selected;
    if (!document) {
      this.applyToParagraph();
      return;
    }
    const { marker, formatting } = this;
    document.isToolUsed = true;
    try {
      if (marker !== null) document.FormatText({ HighLight: marker });
      if (formatting && !this.getDrawingLook()) document.ApplyFormatting(formatting);
    } finally {
      document.isToolUsed = false;
    }
    if (formatting && !this.getDrawingLook()) this.onUsed();
  }
}
