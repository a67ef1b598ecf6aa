import { resolveElement } from '../core/dom.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { texts } from '../util/Locale.ts';
import { SynchronizeTip, type TipSide } from './SynchronizeTip.ts';

const managerTexts = texts('Common.UI.TooltipManager', { textGotIt: 'Got it' });

export interface NamedTipOptions {
  /** The tip's name. A tip that stands is not shown again. */
  step: string;
  text: string;
  header?: string;
  target: string | HTMLElement;
  placement?: TipSide;
  maxwidth?: number | 'none';
  closable?: boolean;
  showButton?: boolean;
  /** Follows the target when the layout changes. */
  automove?: boolean;
  noHighlight?: boolean;
  noArrow?: boolean;
  /** May stand beside other tips. */
  multiple?: boolean;
  /** Runs when the person has dismissed the tip. */
  callback?: () => void;
}

interface StandingTip {
  readonly tip: SynchronizeTip;
  readonly options: NamedTipOptions;
}

const standing = new Map<string, StandingTip>();

/** Shows named notices at parts of the interface, one at a time where they don't say otherwise. */
export const TooltipManager = {
  showTip(options: NamedTipOptions): void {
    const { step, target, maxwidth = 250, showButton = true, noArrow, noHighlight } = options;
    const owner = resolveElement(target);
    if (!owner || standing.has(step)) return;
    if (!options.multiple) {
      for (const [name, other] of standing) if (!other.options.multiple) this.closeTip(name);
    }
    const tip = new SynchronizeTip({
      target: owner,
      text: options.text,
      placement: options.placement ?? 'bottom',
      closable: options.closable ?? true,
      showLink: false,
      extCls: noArrow ? 'no-arrow' : '',
      style: `max-width: min(${typeof maxwidth === 'number' ? `${maxwidth}px, ` : ''}100vw - 12px)`,
      ...(options.header !== undefined && { header: options.header }),
      ...(showButton && { textButton: managerTexts.textGotIt }),
    });
    const dismiss = (): void => {
      this.closeTip(step);
      options.callback?.();
    };
    tip.on({ closeclick: dismiss, buttonclick: dismiss });
    standing.set(step, { tip, options });
    if (!noHighlight) owner.classList.add('highlight-tip');
    tip.show();
  },

  closeTip(step: string): void {
    const found = standing.get(step);
    if (!found) return;
    standing.delete(step);
    found.tip.close();
    resolveElement(found.options.target)?.classList.remove('highlight-tip');
  },
};

NotificationCenter.on('layout:changed', () => {
  for (const { tip, options } of standing.values()) if (options.automove) tip.alignPosition();
});
