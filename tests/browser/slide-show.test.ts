/*
 * Runs slide shows in the page of a host and checks where each way of moving leads. Most tests
 * open the five slides made by deck through open, which also gives the fingers and the list of
 * page errors. Position is read in two ways: seen gives the text of the running show, or null when
 * there is none, and currentSlide gives the editor's own slide. Further tests cover effects, a
 * lost network, a resized window and a presenter in a second window.
 */
import type { Frame, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { type MadePart, makePackage } from '#converter/package/testing/makePackage.ts';
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import { EffectSequences } from '#pravik/slide/timing/EffectSequences.ts';
import { EFFECT_TYPE_MAP } from '#pravik/slide/timing/effects.ts';
import { devtoolsOf, useBrowser } from './browser.ts';
import { untilStill } from './editors.ts';
import { presentation } from './packages.ts';
import { Fingers } from './phone.ts';
import { openFile, useHost } from './viewer-host.ts';

// Slides as an audience sees them, in the page of a host.

const browser = useBrowser();
const host = useHost();

/** Five slides: the third is hidden, and the text of the first leads to the fourth. */
const names = ['One', 'Two', 'Hidden', 'Four', 'Five'];
/**
 * Makes the slides by replacing text in the one slide of the shared presentation. The replacements
 * rely on the exact wording there: where a pattern is not found, the slide silently stays as it
 * was.
 */
function deck(): Record<string, MadePart> {
  const main = presentation['ppt/presentation.xml']!;
  const slide = presentation['ppt/s.xml']!;
  const plain = '<a:rPr sz="4000"/>';
  const link = '<a:rPr sz="4000"><a:hlinkClick r:id="to" action="ppaction://hlinksldjump"/></a:rPr>';
  // The order of names decides everything: index 3 is Four and becomes slide4.xml, the target of
  // the link on the first slide.
  const slides = names.map((name, index): [string, MadePart] => {
    const text = slide.text
      .replace('First slide', name)
      .replace('<p:sld>', name === 'Hidden' ? '<p:sld show="0">' : '<p:sld>')
      .replace(plain, index === 0 ? link : plain);
    // For the other slides the condition gives false, and spreading false adds nothing.
    const links = { ...slide.links, ...(index === 0 && { to: ['slide', 'ppt/slides/slide4.xml'] as const }) };
    return [`ppt/slides/slide${index + 1}.xml`, { text, links } as MadePart];
  });
  // The ids run from 256 to 260. The relations s0 to s4 must match the keys made for targets
  // below.
  const ids = names.map((_, index) => `<p:sldId id="${256 + index}" r:id="s${index}"/>`).join('');
  const targets = slides.map(([path], index) => [`s${index}`, ['slide', path] as const]);
  // The relation of the original slide is dropped, as its part is left out of the package below.
  const { s: _first, ...links } = main.links ?? {};
  return {
    ...Object.fromEntries(Object.entries(presentation).filter(([name]) => name !== 'ppt/s.xml')),
    'ppt/presentation.xml': {
      text: main.text.replace('<p:sldId id="256" r:id="s"/>', ids),
      links: { ...links, ...Object.fromEntries(targets) },
    },
    ...Object.fromEntries(slides),
  };
}

interface Opened {
  page: Page;
  frame: Frame;
  fingers: Fingers;
  errors: string[];
}

/**
 * Opens a deck in a fresh page of the host, as a desktop window or as a touch phone. Other parts
 * can be passed to show a changed deck.
 */
async function open(isPhone: boolean, parts = deck()): Promise<Opened> {
  const phone = { viewport: { width: 390, height: 780 }, deviceScaleFactor: 2, hasTouch: true, isMobile: true };
  const { page, errors } = await browser.reopen('about:blank', {
    reducedMotion: 'no-preference',
    ...(isPhone && phone),
  });
  const fingers = new Fingers(await devtoolsOf(page));
  await host.open(page);
  const frame = await openFile(page, 'Talk.pptx', makePackage(parts));
  return { page, frame, fingers, errors };
}

/** What is seen: the text of the slide, the empty text behind the last one, and nothing without a show. */
const seen = (frame: Frame): Promise<string | null> =>
  frame.evaluate(() => document.querySelector('.show-text')?.textContent?.trim() ?? null);
/**
 * Counts from 0 and includes the hidden slide, so Five is 4.
 */
const currentSlide = (frame: Frame): Promise<number | undefined> =>
  frame.evaluate(() => (window as unknown as { editor: kwe_slides_api }).editor.presentation?.CurPage);

test('keys, links and clicks lead through the show, past hidden slides, and Escape back to the slide it had reached', async () => {
  const { page, frame, errors } = await open(false);
  await frame.locator('.slide-thumb').nth(1).click();
  // With Shift the show starts at the chosen slide, here Two, and not at the first as with F5
  // alone.
  await page.keyboard.press('Shift+F5');
  await frame.locator('.slide-show').waitFor();
  await expect.poll(() => seen(frame)).toBe('Two');
  const texts = [];
  // From Two the right arrow skips Hidden and reaches Four. After Five comes the empty end, from
  // which the left arrow returns. The digit 3 changes nothing until Enter, which then opens even
  // the hidden slide, since it was asked for by number.
  for (const key of ['ArrowRight', 'PageDown', 'ArrowRight', 'ArrowLeft', 'Home', 'End', '3', 'Enter', ' ', 'Home']) {
    await page.keyboard.press(key);
    texts.push(await seen(frame));
  }
  expect(texts).toEqual(['Four', 'Five', '', 'Five', 'One', 'Five', 'Five', 'Hidden', 'Four', 'One']);
  const canvas = (await frame.locator('.show-stage canvas:visible').boundingBox())!;
  // The text stands in the upper part of the slide; beside it a click only goes on.
  await page.mouse.click(canvas.x + canvas.width * 0.14, canvas.y + canvas.width * 0.14);
  expect(await seen(frame)).toBe('Four');
  await page.mouse.click(canvas.x + canvas.width * 0.5, canvas.y + canvas.height * 0.9);
  expect(await seen(frame)).toBe('Five');
  await page.keyboard.press('Escape');
  // The show is gone, hence null, and the editor stands at Five, where the show had come to, not
  // at Two, where it began.
  expect([await seen(frame), await currentSlide(frame)]).toEqual([null, 4]);
  // The list of slides had the keys, and has them again.
  const count = (): Promise<number> => frame.locator('.slide-thumb').count();
  // Delete goes to whatever has the focus; a slide fewer proves that the list has it.
  await page.keyboard.press('Delete');
  await expect.poll(count).toBe(4);
  await page.keyboard.press('Control+Z');
  await expect.poll(count).toBe(5);
  await page.keyboard.press('F5');
  await frame.locator('.slide-show').waitFor();
  await expect.poll(() => seen(frame)).toBe('One');
  // Going back in the history ends the show as well.
  await page.evaluate(() => history.back());
  await frame.locator('.slide-show').waitFor({ state: 'detached' });
  expect(errors).toEqual([]);
});

test('what comes by itself goes on to come when the window changes its size', async () => {
  const parts = deck();
  const first = parts['ppt/slides/slide1.xml']!;
  // An effect names its drawing by id, so the id of the first shape is read from the slide's own
  // text.
  const drawing = Number(/<p:sp>.*?<p:cNvPr id="(\d+)"/.exec(first.text)![1]);
  const sequences = new EffectSequences('');
  // Twenty seconds are long enough for the fade to be still under way after the window has
  // changed. As an afterEffect it starts without a click.
  const type = { ...EFFECT_TYPE_MAP['fadeIn']!, duration: 20_000 };
  const timing = sequences.append(sequences.sequenceOf(null), sequences.createEffect(drawing, type, 'afterEffect'));
  const text = first.text.replace('</p:sld>', `${timing}</p:sld>`);
  const { page, frame, errors } = await open(false, { ...parts, 'ppt/slides/slide1.xml': { ...first, text } });
  await page.keyboard.press('F5');
  await frame.locator('.slide-show').waitFor();
  /** The width of the slide, and how dark its text is: 255 is black. */
  const look = (): Promise<[number, number]> =>
    frame.locator('.show-stage canvas:visible').evaluate((element) => {
      const canvas = element as HTMLCanvasElement;
      const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
      // Every fourth byte is opacity and is skipped. Of the others the smallest counts: text faded
      // in to a grey of 200 gives 255 - 200 = 55.
      return [
        canvas.width,
        255 - data.reduce((least, value, at) => (at % 4 === 3 ? least : Math.min(least, value)), 255),
      ];
    });
  const [width] = await look();
  await page.setViewportSize({ width: 800, height: 600 });
  // A new width means that the canvas was drawn for the new window; a look before that would
  // measure the old one.
  await expect.poll(async () => (await look())[0]).not.toBe(width);
  const [, darkness] = await look();
  // Below 250 the fade has not finished, so the resize did not jump to its end. Growing darkness
  // afterwards shows that it did not stop either.
  expect(darkness).toBeLessThan(250);
  await expect.poll(async () => (await look())[1]).toBeGreaterThan(darkness);
  expect(errors).toEqual([]);
});

test('on a phone, a button at the thumb starts the show, swipes turn, and the way back ends it', async () => {
  const { page, frame, fingers, errors } = await open(true);
  // From right to left goes on, from left to right goes back. The finger has to be lifted for the
  // swipe to end.
  const swipe = async (from: number, to: number): Promise<void> => {
    await fingers.drag([from, 400], [to, 400], 6);
    await fingers.send('touchEnd');
  };
  await frame.locator('.slide-tools .btn').last().tap();
  await frame.locator('.slide-show').waitFor();
  await expect.poll(() => seen(frame)).toBe('One');
  await swipe(300, 80);
  await swipe(300, 80);
  expect(await seen(frame)).toBe('Four');
  await swipe(80, 300);
  expect(await seen(frame)).toBe('Two');
  // The tools come up under a finger that only wants the next slide.
  await frame.evaluate(() => document.querySelector('.slide-show')!.classList.remove('with-tools'));
  const { x, y, width, height } = (await frame.locator('.show-tools .btn').last().boundingBox())!;
  // The tap goes to bare coordinates, since a tap on the button itself would wait until it can be
  // pressed. It has to turn the slide, from Two to Four, and not press the button.
  await page.touchscreen.tap(x + width / 2, y + height / 2);
  await expect.poll(() => seen(frame)).toBe('Four');
  await swipe(80, 300);
  // This host gives no leave for the full screen: it is asked to make room itself.
  const told = (): Promise<unknown[]> =>
    page.evaluate(() =>
      events.filter(({ event }) => event === 'fullscreen').map((one) => (one as unknown as { data: object }).data),
    );
  expect(await told()).toEqual([{ fullscreen: true }]);
  await page.evaluate(() => history.back());
  await frame.locator('.slide-show').waitFor({ state: 'detached' });
  // The last swipe went from Four back to Two, which is 1 when counted from 0.
  expect(await currentSlide(frame)).toBe(1);
  await expect.poll(told).toEqual([{ fullscreen: true }, { fullscreen: false }]);
  expect(errors).toEqual([]);
});

test('a show begins where there is no network any more', async () => {
  // Nobody else has loaded anything here.
  const { page, errors } = await browser.open('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'Talk.pptx', makePackage(deck()));
  // The code of the show has to be there before the network goes, so the test waits until both
  // files appear among the loaded ones.
  await frame.waitForFunction(() =>
    ['/screens-', '/SlideShow-'].every((part) => performance.getEntries().some(({ name }) => name.includes(part))),
  );
  // Those files may ask for more, so the count of resources has to come to rest too.
  await untilStill(() => frame.evaluate(() => performance.getEntriesByType('resource').length));
  // Beside it, the files of other editors may still be on their way.
  const missed: string[] = [];
  // Only requests of the editor's frame are kept.
  page.on('requestfailed', (request) => request.frame() === frame && missed.push(request.url()));
  await page.context().setOffline(true);
  await page.keyboard.press('F5');
  await expect.poll(() => seen(frame)).toBe('One');
  expect(missed).toEqual([]);
  expect(errors.filter((error) => !error.startsWith('Failed to load resource'))).toEqual([]);
});

test('the slide that somebody is at stays in sight when the window takes another shape', async () => {
  const { page, frame, errors } = await open(false);
  await page.setViewportSize({ width: 820, height: 1180 });
  const place = (): Promise<[number | undefined, boolean]> =>
    frame.evaluate(() => {
      const { presentation, WordControl: view } = (window as unknown as { editor: kwe_slides_api }).editor;
      const { top, height } = view.map.pages[presentation!.CurPage]!;
      // In sight means wholly in sight: neither the upper nor the lower edge may lie outside the
      // scrolled part.
      return [presentation!.CurPage, top >= view.scrollTop && top + height <= view.scrollTop + view.viewHeight];
    });
  // The slides find their places some time after the window.
  await expect
    .poll(async () => {
      const canvas = (await frame.locator('#id_viewer').boundingBox())!;
      await page.mouse.click(canvas.x + canvas.width / 2, canvas.y + canvas.height * 0.6);
      return place();
    })
    .toEqual([1, true]);
  await page.setViewportSize({ width: 1180, height: 820 });
  await expect.poll(place).toEqual([1, true]);
  expect(errors).toEqual([]);
});

test('the presenter leads the show from a second window, and may close it', async () => {
  const { page, frame, errors } = await open(false);
  await frame.locator('#view').click();
  // The second window is awaited before the click that opens it, or its event could be missed.
  const [presenter] = await Promise.all([
    page.context().waitForEvent('page'),
    frame.locator('[data-slot=presenter] .btn').click(),
  ]);
  const place = presenter.locator('.reporter-place');
  await expect.poll(() => place.textContent()).toBe('1 of 5');
  await presenter.keyboard.press('ArrowRight');
  await expect.poll(() => place.textContent()).toBe('2 of 5');
  await expect.poll(() => seen(frame)).toBe('Two');
  await expect.poll(() => presenter.locator('canvas:visible').count()).toBe(2);
  // The number and Enter jump to the slide, as they do in the window of the audience.
  for (const key of ['5', 'Enter']) await presenter.keyboard.press(key);
  await expect.poll(() => place.textContent()).toBe('5 of 5');
  // Who reads the notes goes on reading while the slide changes.
  const line = await presenter.locator('.reporter-notes').evaluateHandle((notes) => notes.firstChild!);
  await presenter.keyboard.press('b');
  // One key in the presenter's window covers the slide in both windows.
  await frame.locator('.show-cover').waitFor();
  await presenter.locator('.reporter-current.covered').waitFor();
  expect(await line.evaluate(({ isConnected }) => isConnected)).toBe(true);
  await presenter.keyboard.press('Home');
  await expect.poll(() => seen(frame)).toBe('One');
  // A press on the presenter's slide follows the link on that of the audience.
  await expect.poll(() => place.textContent()).toBe('1 of 5');
  const { width } = (await presenter.locator('.reporter-current canvas').boundingBox())!;
  await presenter.locator('.reporter-current canvas').click({ position: { x: width * 0.14, y: width * 0.14 } });
  await expect.poll(() => seen(frame)).toBe('Four');
  await presenter.keyboard.press('ArrowLeft');
  await expect.poll(() => seen(frame)).toBe('Two');
  // The show outlives the presenter's window and takes keys in its own again, from Two past the
  // hidden slide to Four.
  await presenter.close();
  await page.keyboard.press('ArrowRight');
  expect(await seen(frame)).toBe('Four');
  expect(errors).toEqual([]);
});
