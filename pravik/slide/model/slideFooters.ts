import { historydescription_Presentation_ChangeFooters } from '../../common/base/codes/historyDescriptions.ts';
import { phType_dt, phType_ftr, phType_sldNum } from '../../common/base/codes/placeholders.ts';
import { SlideLayoutType } from '../../common/base/codes/slides.ts';
import { newGuid } from '../../common/base/ids/newGuid.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { HF } from '../../common/format/masters/HF.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { refreshFields } from '../../common/shapes/objects/text/drawingTexts.ts';
import { CPresentationField } from '../../word/fields/CPresentationField.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import type { CPresentation } from './CPresentation.ts';
import type { MasterSlide } from './MasterSlide.ts';
import type { Slide } from './Slide.ts';
import type { SlideBase } from './SlideBase.ts';
import type { SlideLayout } from './SlideLayout.ts';
import { createPlaceholder } from './slideCommands.ts';

interface FieldContent {
  readonly type: string;
  /** That of a date; without one, it is that of the text around it. */
  readonly language?: number | undefined;
}
/** A field of a date, and what it shows today. */
export interface DateForm extends FieldContent {
  readonly text: string;
}
/** What a placeholder says: a text, or a field. */
type Content = { readonly text: string } | FieldContent;

/** What slides show of themselves at their edges. */
export interface SlideFooters {
  readonly hasNumber: boolean;
  /** Null where there is none. */
  readonly footer: string | null;
  /** A date that is that of the day has the type of a field. */
  readonly date: Content | null;
  /** Slides with the layout of a title show nothing. */
  readonly isNotOnTitles?: boolean;
  /**
   * What is as on the current slide while somebody has changed the rest: slides with other words in their footers, such as a source,
   * keep these, and those that show more go on with that.
   */
  readonly untouched?: readonly FooterPart[];
}
type FooterPart = 'date' | 'footer' | 'hasNumber';

const kinds = [phType_dt, phType_ftr, phType_sldNum] as const;
const partOf = { [phType_dt]: 'date', [phType_ftr]: 'footer', [phType_sldNum]: 'hasNumber' } as const;

const holderOf = ({ cSld }: SlideBase, kind: number): CGraphicObjectBase | undefined =>
  cSld.spTree.find((drawing) => drawing.isPlaceholder() && drawing.getPlaceholderType() === kind);

const isTitle = (slide: Slide): boolean => slide.Layout?.type === SlideLayoutType['title'];
const hasFooters = (slide: Slide): boolean => kinds.some((kind) => holderOf(slide, kind));

const paragraphsOf = (holder: CGraphicObjectBase | undefined): Paragraph[] =>
  holder?.getDocContent()?.GetAllParagraphs({ All: true }) ?? [];

const fieldOf = (holder: CGraphicObjectBase | undefined): CPresentationField | undefined =>
  paragraphsOf(holder)
    .flatMap(({ Content: items }) => items)
    .find((item) => item instanceof CPresentationField);

/** Numbers are the same in all languages. */
const contentOfField = (field: CPresentationField): FieldContent => ({
  type: field.FieldType,
  language: field.FieldType === 'slidenum' ? undefined : field.Get_CompiledPr(false).Lang.Val,
});

/** The lines end as in the fields where people write them. */
const textOf = (holder: CGraphicObjectBase): string =>
  holder.getDocContent()?.GetText({ ParaSeparator: '\n', NewLineSeparator: '\n' }).trim() ?? '';

/** Writes into a placeholder what it doesn't say yet, in the look that its text had. */
function write(holder: CGraphicObjectBase, content: Content): void {
  const [paragraph, ...others] = paragraphsOf(holder);
  const field = fieldOf(holder);
  if (field && 'type' in content && field.FieldType === content.type) {
    // Words around a date stay.
    const { language } = content;
    if (language && contentOfField(field).language !== language) field.Set_Lang({ Val: language });
    return;
  }
  // A date that is to stay as it is today is no field any more; the numbers in other texts are left.
  const isFixed = field !== undefined && holder.getPlaceholderType() === phType_dt;
  if (!paragraph || ('text' in content && !isFixed && textOf(holder) === content.text)) return;
  const old = paragraph.Content.find((item): item is ParaRun => item.IsRun() && !item.IsParaEndRun());
  const look = old?.Pr.Copy();
  const run = 'type' in content ? new CPresentationField(paragraph) : paragraph.createRun();
  // Others get it as it is before its first change.
  if (run instanceof CPresentationField && 'type' in content) {
    run.SetGuid(newGuid());
    run.SetFieldType(content.type);
  }
  if (look) run.Set_Pr(look);
  if ('type' in content && content.language) run.Set_Lang({ Val: content.language });
  if ('text' in content) run.AddText(content.text);
  paragraph.RemoveFromContent(0, paragraph.Content.length - 1);
  paragraph.AddToContent(0, run);
  if (others.length) holder.getDocContent()!.Remove_FromContent(1, others.length);
}

/** The date, the footer and the number of slides. */
export const slideFooters = methodsOf<CPresentation>()({
  /** What the current slide shows. */
  getFooters(): SlideFooters {
    const slide = this.Slides[this.CurPage];
    const [date, footer, number] = kinds.map((kind) => slide && holderOf(slide, kind));
    const field = fieldOf(date);
    const written = date && textOf(date);
    return {
      hasNumber: number !== undefined,
      footer: footer ? textOf(footer) : null,
      date: field ? contentOfField(field) : written ? { text: written } : null,
      isNotOnTitles: slide !== undefined && !isTitle(slide) && this.areTitlesBare(),
    };
  },

  /** Of some slides, those with words of their own, such as a source, which are neither those of the current slide nor the new ones. */
  findOtherFooters({ footer, isNotOnTitles }: SlideFooters, slides: readonly Slide[]): Slide[] {
    const known = [this.getFooters().footer, footer, ''];
    const isOther = (holder: CGraphicObjectBase | undefined): boolean => !!holder && !known.includes(textOf(holder));
    return slides.filter((slide) => !(isNotOnTitles && isTitle(slide)) && isOther(holderOf(slide, phType_ftr)));
  },

  /** Whether titles alone show nothing of the kind. */
  areTitlesBare(): boolean {
    const found = this.Slides.filter(isTitle);
    return found.length > 0 && !found.some(hasFooters) && this.Slides.some(hasFooters);
  },

  /**
   * Shows these at some slides, or at all: then new slides begin with them, too. Answers with the slides that lack some of it, as
   * their layouts have no place for that.
   */
  setFooters(footers: SlideFooters, slides: readonly Slide[] | 'all'): Slide[] {
    const isForAll = slides === 'all';
    const lacking: Slide[] = [];
    const kept = footers.untouched?.includes('footer')
      ? this.findOtherFooters(footers, isForAll ? this.Slides : slides)
      : [];
    this.leaveText();
    this.changeDrawings(historydescription_Presentation_ChangeFooters, () => {
      for (const slide of isForAll ? this.Slides : slides) {
        const isBare = footers.isNotOnTitles && isTitle(slide);
        const own = kept.includes(slide) ? { ...footers, footer: textOf(holderOf(slide, phType_ftr)!) } : footers;
        const isShown = this.setFootersOf(slide, isBare ? { hasNumber: false, footer: null, date: null } : own);
        if (!isShown) lacking.push(slide);
      }
      if (isForAll) for (const master of this.slideMasters) this.setFootersOfMaster(master, footers);
    });
    return lacking;
  },

  /** False where the slide has no place for some of them. */
  setFootersOf(slide: Slide, footers: SlideFooters): boolean {
    let isShown = true;
    for (const kind of kinds) {
      const holder = holderOf(slide, kind);
      const content = contentOf(footers, kind);
      const hasOwnDate = kind === phType_dt && holder && textOf(holder) !== '';
      if (hasOwnDate && footers.untouched?.includes('date')) continue;
      if (content) isShown = this.showFooter(slide, kind, content) && isShown;
      else if (holder && !footers.untouched?.includes(partOf[kind])) slide.removeDrawing(holder);
    }
    return isShown;
  },

  /** A slide that lacks the placeholder gets it where its layout has one; else the answer is false. */
  showFooter(slide: Slide, kind: number, content: Content): boolean {
    const known = holderOf(slide, kind);
    if (known) {
      // Text around the number stays.
      if (kind !== phType_sldNum || !fieldOf(known)) write(known, content);
      refreshFields([known]);
      return true;
    }
    const source = slide.Layout && holderOf(slide.Layout, kind);
    if (!source) return false;
    const added = createPlaceholder(source);
    const text = added.getDocContent()!;
    if (kind === phType_sldNum && fieldOf(source))
      text.TakeContent(paragraphsOf(source).map((paragraph) => paragraph.Copy(text)));
    slide.addToSpTreeToPos(slide.cSld.spTree.length, added);
    write(added, content);
    refreshFields([added]);
    return true;
  },

  setFootersOfMaster(master: MasterSlide, footers: SlideFooters): void {
    const isOther = (layout: SlideLayout): boolean => !['', footers.footer].includes(wordsOfNew(layout));
    const areWordsKept = footers.untouched?.includes('footer') === true && master.sldLayoutLst.some(isOther);
    const goesOn = (part: FooterPart, flag: 'dt' | 'sldNum'): boolean =>
      footers.untouched?.includes(part) === true && master.sldLayoutLst.some((layout) => isOnNew(layout, flag));
    const [hasNumber, hasDate] = [goesOn('hasNumber', 'sldNum'), goesOn('date', 'dt')];
    const flags = {
      get_ShowSlideNum: () => hasNumber || footers.hasNumber,
      get_ShowFooter: () => areWordsKept || footers.footer !== null,
      get_ShowHeader: () => true,
      get_ShowDateTime: () => hasDate || footers.date !== null,
    };
    if (!master.hf) master.setHf(new HF());
    for (const base of [master, ...master.sldLayoutLst]) {
      base.hf?.applySettings(flags);
      for (const kind of [...(hasDate ? [] : [phType_dt]), ...(areWordsKept ? [] : [phType_ftr])]) {
        const holder = holderOf(base, kind);
        const content = contentOf(footers, kind);
        if (holder && content) write(holder, content);
      }
    }
  },

  /** A new slide shows what was chosen for all. */
  addFootersTo(slide: Slide, layout: SlideLayout | null): void {
    const flags = layout && flagsOf(layout);
    if (!layout || !flags || (isTitle(slide) && this.areTitlesBare())) return;
    const isShown = { [phType_dt]: flags.dt, [phType_ftr]: flags.ftr, [phType_sldNum]: flags.sldNum };
    for (const kind of kinds) {
      const source = holderOf(layout, kind);
      if (isShown[kind] === false || !source) continue;
      const field = fieldOf(source);
      this.showFooter(slide, kind, field ? contentOfField(field) : { text: textOf(source) });
    }
  },
});

/** What new slides show of themselves. */
const flagsOf = ({ hf, Master: master }: SlideLayout): HF | null | undefined => hf ?? master?.hf;
function isOnNew(layout: SlideLayout, flag: 'dt' | 'ftr' | 'sldNum'): boolean {
  const flags = flagsOf(layout);
  return !!flags && flags[flag] !== false;
}
/** The words in their footers. */
function wordsOfNew(layout: SlideLayout): string {
  const holder = isOnNew(layout, 'ftr') ? holderOf(layout, phType_ftr) : undefined;
  return holder ? textOf(holder) : '';
}

function contentOf({ hasNumber, footer, date }: SlideFooters, kind: number): Content | null {
  if (kind === phType_dt) return date;
  if (kind === phType_ftr) return footer === null ? null : { text: footer };
  return hasNumber ? { type: 'slidenum' } : null;
}
