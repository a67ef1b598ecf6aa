import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { CCollaborativeChanges } from '../../common/history/coediting/CCollaborativeChanges.ts';
import type { TrackedPosition } from '../../common/history/TrackedPositions.ts';
import type { ForeignCarets } from '../../common/view/carets/ForeignCarets.ts';
import type { CDocumentContentBase } from '../../word/content/CDocumentContentBase.ts';
import type { CaretRecord } from '../../word/paragraph/caret/paragraphCaret.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import { TextPlaces } from '../../word/view/TextPlaces.ts';
import type { kwe_slides_api } from './kwe_slides_api.ts';

/**
 * On which slide each of the others is, and where in its texts. "kwe_onPeopleOnSlides" (members by the index of their slide)
 * tells when that changes.
 */
export class SlidePlaces extends TextPlaces {
  /** The ids of the slides that people are on. */
  private readonly slides = new Map<string, string>();
  private told = '';

  constructor(private readonly api: kwe_slides_api) {
    super(api);
    // Slides that move take along who is there.
    api.kwe_registerCallback('kwe_onPagesChanged', () => this.tell());
  }

  protected override writeMore(writer: CMemory): void {
    const { presentation } = this.api;
    writer.WriteString2(presentation?.Slides[presentation.CurPage]?.Get_Id() ?? '');
  }
  protected override readMore(member: string, reader: FT_Stream2 | null): void {
    if (reader) this.slides.set(member, reader.GetString2());
    else this.slides.delete(member);
    this.tell();
  }

  // Notes have a pane of their own, with the carets of those who are in them

  private notes: { readonly carets: ForeignCarets; text: CDocumentContentBase } | null = null;

  protected override caretIn(carets: ForeignCarets, place: TrackedPosition): CaretRecord | null {
    const text = (place.at(-1)!.Class as ParaRun).GetParagraph()?.GetParent() as CDocumentContentBase | undefined;
    const isOnPane = this.notes?.carets === carets;
    const isMeant = isOnPane ? text === this.notes!.text : !text || !this.api.presentation?.isInNotes(text);
    const caret = isMeant ? super.caretIn(carets, place) : null;
    // There, the text stands alone, and not on its page.
    return caret && isOnPane ? { ...caret, Transform: null } : caret;
  }
  /** Shows who is in the notes that a pane has painted. */
  showInNotes(carets: ForeignCarets, text: CDocumentContentBase): void {
    this.notes = { carets, text };
    this.placeCarets(carets);
    carets.Collaborative_TargetsUpdate(true);
  }
  override show(member: string, place: string | null): void {
    super.show(member, place);
    if (this.notes) this.api.sendEvent('kwe_onNotesChanged');
  }

  override goOnAt(text: string): void {
    const reader = new CCollaborativeChanges().GetStream(text);
    reader.GetString2();
    reader.GetLong();
    reader.GetString2();
    const index = this.indexOfSlide(reader.GetString2());
    if (index >= 0) this.api.goToPage(index);
    super.goOnAt(text);
  }

  private indexOf(member: string): number {
    return this.indexOfSlide(this.slides.get(member));
  }
  private indexOfSlide(id: string | undefined): number {
    return this.api.presentation?.Slides.findIndex((slide) => slide.Get_Id() === id) ?? -1;
  }

  private tell(): void {
    const members = new Map<number, string[]>();
    for (const member of this.slides.keys()) {
      const index = this.indexOf(member);
      if (index >= 0) members.set(index, [...(members.get(index) ?? []), member]);
    }
    const key = JSON.stringify([...members]);
    if (key === this.told) return;
    this.told = key;
    this.api.sendEvent('kwe_onPeopleOnSlides', members);
  }

  override goTo(member: string): void {
    const index = this.indexOf(member);
    if (index >= 0) this.api.goToPage(index);
    super.goTo(member);
  }
}
