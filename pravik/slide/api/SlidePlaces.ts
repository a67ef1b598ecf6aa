import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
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

  private indexOf(member: string): number {
    const id = this.slides.get(member);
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
