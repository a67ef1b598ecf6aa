import type { CDPSession, Frame, Page } from 'playwright-core';
import type { useBrowser } from './browser.ts';
import { devtoolsOf } from './browser.ts';
import { openFile, type useHost } from './viewer-host.ts';

// A document on a phone, in the page of a host.

export type Point = readonly [x: number, y: number];

export const wait = (time: number): Promise<void> => new Promise((done) => setTimeout(done, time));

/** Enter on a keyboard on the screen, which does not tell what key that is. */
export const enterOnScreen = (frame: Frame): Promise<unknown> =>
  frame.evaluate(() => {
    const options = { key: 'Enter', bubbles: true, cancelable: true };
    return document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', options));
  });

/**
 * Fingers on the screen, as the browser's own tools put them there. They have their own pace: if they waited for the answers
 * of a busy page, their taps would become long presses.
 */
export class Fingers {
  constructor(private readonly devtools: CDPSession) {}

  send(type: 'touchStart' | 'touchMove' | 'touchEnd', ...fingers: Point[]): Promise<unknown> {
    const touchPoints = fingers.map(([x, y], id) => ({ x, y, id }));
    return this.devtools.send('Input.dispatchTouchEvent', { type, touchPoints });
  }
  async tap(point: Point, times = 1): Promise<void> {
    const steps = Array.from({ length: times }, () => [this.send('touchStart', point), this.send('touchEnd')]);
    await Promise.all(steps.flat());
  }
  async drag([x, y]: Point, [toX, toY]: Point, steps = 10): Promise<void> {
    const sent = [this.send('touchStart', [x, y])];
    for (let step = 1; step <= steps; step++) {
      sent.push(this.send('touchMove', [x + ((toX - x) * step) / steps, y + ((toY - y) * step) / steps]));
      // It is well on its way before a busy machine can keep a step back: it never rests.
      if (step >= steps / 2) await wait(16);
    }
    await Promise.all(sent);
  }
}

export interface Phone {
  page: Page;
  frame: Frame;
  fingers: Fingers;
  errors: string[];
}

export async function openOnPhone(
  browser: ReturnType<typeof useBrowser>,
  host: ReturnType<typeof useHost>,
  name: string,
  document: Uint8Array,
  userAgent = '',
  offers: Record<string, unknown> = {},
): Promise<Phone> {
  const { page, errors } = await browser.reopen('about:blank', {
    viewport: { width: 390, height: 780 },
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
    ...(userAgent && { userAgent }),
  });
  const devtools = await devtoolsOf(page);
  // Two fingers at once, and more.
  await devtools.send('Emulation.setTouchEmulationEnabled', { enabled: true, maxTouchPoints: 5 });
  await host.open(page);
  const frame = await openFile(page, name, document, offers);
  return { page, frame, fingers: new Fingers(devtools), errors };
}
