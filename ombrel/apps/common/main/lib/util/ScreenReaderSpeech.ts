import { element, html } from '../core/markup.ts';
import { Common } from '../core/namespaces.ts';

declare module '../core/namespaces.ts' {
  interface CommonUI {
    ScreenReaderSpeech: typeof ScreenReaderSpeech;
  }
}

const silenceMs = 150;

/** What a key has changed in the document cuts screen readers short: what else it brings is told behind that. */
export const tellAfterKey = (tell: () => void): void => void setTimeout(tell, silenceMs);

let region: HTMLElement | null = null;

/** Has a screen reader say what happens in the interface. */
export const ScreenReaderSpeech = {
  setEnabled(enabled: boolean): void {
    if (!enabled) {
      region?.remove();
      region = null;
      return;
    }
    // One that was found may have gone with its part of the page. Those that are seen have a text of their own.
    if (!region?.isConnected) region = document.querySelector<HTMLElement>('.sr-only[aria-live="assertive"]');
    if (region) return;
    region = element(html`<div aria-live="assertive" class="sr-only"></div>`);
    document.body.append(region);
  },

  disable(): void {
    this.setEnabled(false);
  },

  speech(text: string): void {
    this.setEnabled(true);
    const target = region;
    if (!target) return;
    // A text that is already there would not be read again.
    target.textContent = '';
    setTimeout(() => {
      target.textContent = text;
    });
  },
};

Common.UI.ScreenReaderSpeech = ScreenReaderSpeech;
