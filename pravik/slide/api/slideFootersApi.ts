import { methodsOf } from '../../common/base/methods.ts';
import { dateFormatOf } from '../../word/fields/CPresentationField.ts';
import { dateText, localTime } from '../../word/fields/dateText.ts';
import type { DateForm, SlideFooters } from '../model/slideFooters.ts';
import type { kwe_slides_api } from './kwe_slides_api.ts';

/** The types of the fields that show the date, the time, or both. */
const dateTypes = Array.from({ length: 13 }, (_, index) => `datetime${index + 1}`);

/** Dates, footers and numbers of slides. */
export const slideFootersApi = methodsOf<kwe_slides_api>()({
  kwe_getSlideFooters(): SlideFooters {
    return this.presentation?.getFooters() ?? { hasNumber: false, footer: null, date: null };
  },
  /** The forms that a date on slides can have, with that of today in each. The one that the current slide has is the first. */
  kwe_getDateForms(): DateForm[] {
    const now = localTime(new Date());
    const ownLanguage = this.kwe_getLocale();
    const formOf = (type: string, language = ownLanguage): DateForm => {
      return { type, language, text: dateText(dateFormatOf(type, language), now, language) };
    };
    const { date } = this.kwe_getSlideFooters();
    const used = date && 'type' in date ? [formOf(date.type, date.language)] : [];
    const forms = [...used, ...dateTypes.map((type) => formOf(type))];
    return forms.filter(({ text }, index) => forms.findIndex((other) => other.text === text) === index);
  },
  /** The numbers of the slides that have words of their own. */
  kwe_findOtherFooters(footers: SlideFooters, isForAll: boolean): number[] {
    const { presentation } = this;
    const found =
      presentation?.findOtherFooters(footers, isForAll ? presentation.Slides : this.getChosenSlides()) ?? [];
    return found.map((slide) => presentation!.Slides.indexOf(slide) + 1);
  },
  /** At the chosen slides, or at all of them. Answers with the numbers of those whose layouts have no place for some of it. */
  kwe_setSlideFooters(footers: SlideFooters, isForAll: boolean): number[] {
    const lacking = this.presentation?.setFooters(footers, isForAll ? 'all' : this.getChosenSlides()) ?? [];
    return lacking.map((slide) => this.presentation!.Slides.indexOf(slide) + 1);
  },
});
