import { c_oKweSlideTransitionTypes } from '../../common/base/codes/slides.ts';
import { bool, given, list, long, nested, text } from '../../common/base/records/kinds.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { formatRecord } from '../../common/format/base/formatRecord.ts';

const usualDuration = 2000;
const elements = new Map(Object.entries(c_oKweSlideTransitionTypes).map(([name, type]) => [type, name]));

/** How a slide comes in, and when the next one follows. Times are milliseconds. */
export class CKweSlideTransition extends formatRecord({
  SlideAdvanceOnMouseClick: given(bool, () => true),
  SlideAdvanceAfter: given(bool, () => false),
  SlideAdvanceDuration: given(long, () => 0),
  TransitionDuration: given(long, () => usualDuration),
  /** One of `c_oKweSlideTransitionTypes`. */
  TransitionType: given(long, () => c_oKweSlideTransitionTypes.None as number),
  /** What the kind says of itself: names of attributes and their values. */
  OptionNames: given(list(text), () => []),
  OptionValues: given(list(text), () => []),
}) {
  setDefaultParams(): void {
    new CKweSlideTransition().fillObject(this);
  }

  fillObject(target: CKweSlideTransition): void {
    Object.assign(target, this.createDuplicate());
  }

  /** Gives the name of the element for the kind, and adds its attributes to the lists; null for no transition. */
  fillXmlParams(names: string[], values: string[]): string | null {
    if (this.TransitionType === c_oKweSlideTransitionTypes.None) return null;
    names.push(...this.OptionNames);
    values.push(...this.OptionValues);
    return elements.get(this.TransitionType) ?? null;
  }

  /** Takes the kind from its element. An element that nobody knows changes nothing. */
  parseXmlParameters(name: string, names: readonly string[], values: readonly string[]): boolean {
    const type = Object.hasOwn(c_oKweSlideTransitionTypes, name) ? c_oKweSlideTransitionTypes[name]! : 0;
    if (!type) return false;
    this.TransitionType = type;
    this.OptionNames = [...names];
    this.OptionValues = names.map((_, index) => values[index] ?? '');
    return true;
  }
}

export const slideTransition: FieldKind<CKweSlideTransition> = nested<CKweSlideTransition>(() => CKweSlideTransition);
