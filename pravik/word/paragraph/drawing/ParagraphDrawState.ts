/*
 * Holds the paragraph and the graphics for three passes, which paint what lies behind the text,
 * the text itself and the lines, and answers their questions about theme, colours and formatting.
 * Each pass keeps a reference back to this object, and init has to run before any of them is used.
 */
import type { ClrMap } from '../../../common/format/colors/ClrMap.ts';
import type { CTheme } from '../../../common/format/theme/CTheme.ts';
import type { CDocumentColor } from '../../../common/formatting/CDocumentColor.ts';
import type { CompiledPair } from '../../../common/formatting/CompiledPair.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import type { Paragraph } from '../Paragraph.ts';
import { ParagraphContentDrawState } from './ParagraphContentDrawState.ts';
import { ParagraphHighlightDrawState } from './ParagraphHighlightDrawState.ts';
import { ParagraphLineDrawState } from './ParagraphLineDrawState.ts';

/** What the passes that draw a paragraph share. */
export class ParagraphDrawState {
  private paragraph!: Paragraph;
  private graphics!: CGraphicsBase;
  /**
   * The passes are made before there is a paragraph, so their constructors may store this object
   * but not ask it for anything.
   */
  readonly highlightState = new ParagraphHighlightDrawState(this);
  readonly runElementState = new ParagraphContentDrawState(this);
  readonly lineState = new ParagraphLineDrawState(this);

  init(paragraph: Paragraph, graphics: CGraphicsBase): void {
    // Both are set before the passes begin, because the pass for the text asks for the ground
    // colour in its own init.
    this.paragraph = paragraph;
    this.graphics = graphics;
    this.highlightState.init(paragraph, graphics);
    this.runElementState.init(paragraph, graphics);
    this.lineState.init();
  }

  getParagraph(): Paragraph {
    return this.paragraph;
  }
  getGraphics(): CGraphicsBase {
    return this.graphics;
  }
  getTheme(): CTheme | null {
    return this.paragraph.Get_Theme();
  }
  getColorMap(): ClrMap | null {
    return this.paragraph.Get_ColorMap();
  }
  getParagraphCompiledPr(): CompiledPair {
    return this.paragraph.Get_CompiledPr2(false);
  }
  /** The colour behind the text, for text of automatic colour. */
  getBgColor(): CDocumentColor | undefined {
    return this.paragraph.getGroundColor();
  }
}
