import { element, html, type Markup } from '../core/markup.ts';
import { texts } from '../util/Locale.ts';
import type { FocusStop } from './FocusManager.ts';
import { CheckBox } from './fields/CheckBox.ts';
import { injectIcons } from './icons/sprite.ts';
import { Window, type WindowOptions } from './Window.ts';

export interface MessageOptions extends Omit<WindowOptions, 'tpl' | 'handler'> {
  /** The message; line breaks count. */
  msg: string | Markup;
  maxwidth?: number;
  iconCls?: 'info' | 'warn' | 'error' | 'confirm' | '';
  /** Adds a box to tick, for messages that need not come again. */
  dontshow?: boolean;
  textDontShow?: string;
  /** Gets the value of the pressed button ("close" when the box was just closed), and the state of the ticked box. */
  callback?: (result: string, dontShow: boolean) => void;
}

const boxTexts = texts('Common.UI.Window', {
  textError: 'Error',
  textWarning: 'Warning',
  textInformation: 'Information',
  textConfirmation: 'Confirmation',
  textDontShow: "Don't show this message again",
});

const icons: Readonly<Record<string, string>> = {
  info: 'btn-menu-about',
  warn: 'btn-warning',
  error: 'btn-reject',
  confirm: 'btn-help',
};

/** A message is answered before anything else in it is reached. */
class MessageBox extends Window {
  readonly others: FocusStop[] = [];

  override getFocusedComponents(): FocusStop[] {
    return [...this.getFooterButtons(), ...this.others];
  }
}

/** Shows a modal box with a message. */
export function alert(options: MessageOptions): Window {
  const { msg, iconCls = '', dontshow, callback, maxwidth = 420, width } = options;
  injectIcons();
  const drawing =
    Object.hasOwn(icons, iconCls) && html`<svg class="icon ${iconCls}"><use href="#${icons[iconCls]}"/></svg>`;
  let result = 'close';
  const box = new MessageBox({
    buttons: ['ok'],
    ...options,
    cls: `alert ${options.cls ?? ''}`,
    tpl: html`<div class="message">${drawing}<div class="text selectable">${msg}</div></div>`,
    handler: (value) => {
      result = value;
    },
  });
  box.render();
  const frame = box.$window!;
  // Screen readers say what it is about, and not its title alone.
  const text = frame.querySelector('.text')!;
  text.id = `${frame.id}-text`;
  frame.setAttribute('aria-describedby', text.id);
  if (!width) frame.style.maxWidth = `min(${maxwidth}px, 94vw)`;
  const check = dontshow ? new CheckBox({ labelText: options.textDontShow ?? boxTexts.textDontShow }) : null;
  if (check) {
    const slot = element(html`<div class="dont-show"></div>`);
    text.append(slot);
    check.render(slot);
    box.others.push(check);
  }
  box.on('close', () => callback?.(result, Boolean(check?.isChecked())));
  return box.show();
}

const kind =
  (iconCls: MessageOptions['iconCls'], title: () => string) =>
  (options: MessageOptions): Window =>
    alert({ title: title(), iconCls: iconCls!, ...options });

export const error = kind('error', () => boxTexts.textError);
export const warning = kind('warn', () => boxTexts.textWarning);
export const info = kind('info', () => boxTexts.textInformation);
export const confirm = (options: MessageOptions): Window =>
  alert({ title: boxTexts.textConfirmation, iconCls: 'confirm', buttons: ['yes', 'no'], primary: 'yes', ...options });
