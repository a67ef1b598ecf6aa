import { KweBrowser } from '../../../common/base/browser.ts';
import { make } from '../make.ts';

/** A piece of a field's text, and its colour. */
export interface ColoredPart {
  readonly start: number;
  readonly end: number;
  readonly color: string;
}

const copied = [
  ...['font', 'letterSpacing', 'textAlign', 'lineHeight', 'whiteSpace', 'overflowWrap', 'wordBreak', 'direction'],
  ...['padding', 'borderWidth', 'boxSizing'],
] as const;

/**
 * Fields show their text in one colour. Where there are to be several, the text of the field is seen through, and another
 * one lies over it.
 */
export class FormulaColors {
  private readonly mirror: HTMLElement;

  constructor(private readonly field: HTMLTextAreaElement) {
    this.mirror = make(
      'div',
      'position:absolute;display:none;overflow:hidden;pointer-events:none;border:0 solid transparent',
      field.parentElement!,
    );
    this.mirror.setAttribute('aria-hidden', 'true');
    field.addEventListener('scroll', () => this.follow());
  }

  show(parts: readonly ColoredPart[]): void {
    const { field, mirror } = this;
    // These put room of their own around the text of a field, which nobody can measure.
    const isShown = parts.length > 0 && field.style.display !== 'none' && !KweBrowser.isSafariMobile;
    mirror.style.display = isShown ? 'block' : 'none';
    field.style.webkitTextFillColor = isShown ? 'transparent' : '';
    if (!isShown) return;
    mirror.replaceChildren();
    let end = 0;
    for (const part of parts) {
      mirror.append(field.value.slice(end, part.start));
      make('span', `color:${part.color}`, mirror).textContent = field.value.slice(part.start, part.end);
      end = part.end;
    }
    mirror.append(field.value.slice(end));
    this.follow();
  }

  /** Lies where the field is now. */
  follow(): void {
    const { field, mirror } = this;
    if (mirror.style.display === 'none') return;
    const style = getComputedStyle(field) as unknown as Record<string, string>;
    for (const name of copied) mirror.style.setProperty(name.replace(/[A-Z]/g, '-$&').toLowerCase(), style[name]!);
    Object.assign(mirror.style, {
      left: `${field.offsetLeft}px`,
      top: `${field.offsetTop}px`,
      width: `${field.offsetWidth}px`,
      height: `${field.offsetHeight}px`,
      color: '#000',
    });
    mirror.scrollTop = field.scrollTop;
    mirror.scrollLeft = field.scrollLeft;
  }
}
