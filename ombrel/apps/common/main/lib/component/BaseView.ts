import { isVisible } from '../core/dom.ts';
import { uniqueId } from '../core/uniqueId.ts';
import { View, type ViewOptions } from '../core/View.ts';

/** The letter that the keyboard hints show over a control. */
export interface HintOptions {
  dataHint?: string;
  dataHintDirection?: string;
  dataHintOffset?: string | readonly [number, number];
  dataHintTitle?: string;
}

export interface ControlOptions extends ViewOptions, HintOptions {
  /** The causes that disable the control. */
  lock?: readonly string[];
}

/** A new element id, unlike any other of the page. */
export const getId = (prefix = 'kwe-gen'): string => uniqueId(prefix);

/** Puts the hint options where the hint manager looks for them. */
export function setHintAttributes(element: HTMLElement, options: HintOptions): void {
  const attributes = {
    'data-hint': options.dataHint,
    'data-hint-direction': options.dataHintDirection,
    'data-hint-offset': options.dataHintOffset,
    'data-hint-title': options.dataHintTitle,
  };
  for (const [name, value] of Object.entries(attributes)) if (value) element.setAttribute(name, String(value));
}

/**
 * The base of every control and of every view. A class can declare defaults in a static `options` record: given options
 * are laid over a copy of it. Without defaults the view keeps the given record itself, so that its maker sees what the
 * view writes there.
 */
export class BaseView<O extends ViewOptions = ViewOptions> extends View<O> {
  static readonly options?: object;

  /** While true, the view does not report changes: they are the program's own. */
  isSuspendEvents = false;
  /** The lock causes in force. */
  keepState?: string[];

  constructor(options: O = {} as O) {
    const defaults = new.target.options;
    super(defaults ? { ...defaults, ...options } : options);
  }

  setVisible(visible: unknown): unknown {
    return visible ? this.show() : this.hide();
  }

  isVisible(): boolean {
    return isVisible(this.el);
  }

  suspendEvents(): void {
    this.isSuspendEvents = true;
  }

  resumeEvents(): void {
    this.isSuspendEvents = false;
  }
}
