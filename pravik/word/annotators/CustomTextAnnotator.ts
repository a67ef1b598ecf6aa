import { CActionOnTimerBase } from '../../common/base/CActionOnTimerBase.ts';
import { g_oTableId } from '../../common/base/globals.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CustomMarks, type RangesByHandler } from './CustomMarks.ts';
import { type MarkedStretch, markParagraph, type ParagraphText, readParagraph } from './paragraphText.ts';
import { TextAnnotatorEventManager } from './TextAnnotatorEventManager.ts';

/** What changes within this time, in milliseconds, is told at once. */
const pause = 250;

/** Lets plug-ins read the text of a document and mark parts of it. It comes with the first that wants to. */
export class CustomTextAnnotator extends CActionOnTimerBase<[]> {
  readonly marks: CustomMarks;
  readonly eventManager = new TextAnnotatorEventManager(this);
  private readonly waitingParagraphs = new Set<Paragraph>();
  private timer2: ReturnType<typeof setTimeout> | undefined;

  constructor(readonly logicDocument: CDocument) {
    super();
    this.marks = new CustomMarks(logicDocument);
  }
  getMarks(): CustomMarks {
    return this.marks;
  }

  /** The pages that somebody sees come first. */
  startPlugin(guid: string): void {
    const { CurPage } = this.logicDocument;
    const paragraphs = this.logicDocument.GetAllParagraphs({ All: true });
    const distance = new Map(paragraphs.map((one) => [one, Math.abs(one.GetAbsolutePage(0) - CurPage)]));
    this.eventManager.start(
      guid,
      paragraphs.sort((one, other) => distance.get(one)! - distance.get(other)!),
    );
  }
  stopPlugin(guid: string): void {
    this.eventManager.stop(guid);
    this.marks.removeHandlers((handlerId) => handlerId === guid || handlerId.startsWith(`${guid}AnnotationName:`));
  }

  // What has changed

  onContentChange(paragraph: Paragraph): void {
    this.eventManager.newState(paragraph.GetId());
    this.marks.onParagraphChange(paragraph.GetId());
    this.waitingParagraphs.add(paragraph);
    clearTimeout(this.timer2);
    this.timer2 = setTimeout(() => this.Begin(), pause);
  }
  protected OnBegin(): void {}
  protected IsContinue(): boolean {
    return this.waitingParagraphs.size > 0 && !this.logicDocument.isComposing;
  }
  protected DoAction(): void {
    const [paragraph] = this.waitingParagraphs;
    this.waitingParagraphs.delete(paragraph!);
    if (paragraph!.IsUseInDocument()) this.eventManager.send(paragraph!);
  }
  protected override OnEnd(): void {
    // Letters that are still being composed are told of when they are done.
    if (this.waitingParagraphs.size > 0) this.timer2 = setTimeout(() => this.Begin(), pause);
  }

  getEventObject(paragraph: Paragraph): ParagraphText {
    return readParagraph(paragraph, this.marks);
  }
  /** The stretches take the place of those that the same plug-in has marked there before. */
  highlightTextResponse(handlerId: string, paragraphId: string, stretches: readonly MarkedStretch[]): void {
    const paragraph = g_oTableId.Get_ById<Paragraph>(paragraphId);
    if (!paragraph?.IsParagraph?.()) return;
    this.marks.clear(paragraph, handlerId);
    markParagraph(paragraph, this.marks, handlerId, stretches);
    paragraph.ReDraw();
  }

  // The person

  getRangesByParaContentPos(
    paragraph: Paragraph | null | undefined,
    position: CParagraphContentPos | null | undefined,
  ): RangesByHandler {
    const ranges: RangesByHandler = new Map();
    if (!paragraph || !position) return ranges;
    for (const mark of this.marks.getMarksByPos(paragraph, position)) {
      const own = ranges.get(mark.getHandlerId()) ?? new Map();
      ranges.set(mark.getHandlerId(), own.set(mark.getRangeId(), mark));
    }
    return ranges;
  }
  onCursor(): void {
    const paragraph = this.logicDocument.GetCurrentParagraph();
    this.eventManager.onCurrentRanges(
      paragraph,
      this.getRangesByParaContentPos(paragraph, paragraph?.Get_ParaContentPos(false, false)),
    );
  }
  /** A click has put the cursor where it went, be it into a text box or a note. */
  onClick(): void {
    const paragraph = this.logicDocument.GetCurrentParagraph();
    if (!paragraph) return;
    const position = paragraph.Get_ParaContentPos(false, false);
    this.eventManager.onClick(paragraph, this.getRangesByParaContentPos(paragraph, position));
  }
}
