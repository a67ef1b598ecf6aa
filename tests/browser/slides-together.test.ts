/*
 * Drives the slide editor in browser pages where two people share one session, and checks what
 * each sees of the other's work. Each test begins a session with the same presentation, lets Anna
 * and then Ben join, acts through mouse, keys or the editor's own methods, and reads the outcome
 * from one frame or both. Changes reach the other page with a delay, so a step that depends on
 * them polls first. At its end each test expects that neither page has collected errors.
 */
import type { Frame } from 'playwright-core';
import { expect, inject, test } from 'vitest';
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import { useBrowser } from './browser.ts';
import { hearNotices, placeOnPage } from './editors.ts';
import { presentation } from './packages.ts';
import { beginSession, joinSession } from './people.ts';

const browser = useBrowser();

/**
 * Exists for the type checker alone: functions handed to evaluate run inside the frame, where
 * editor is a global of the page.
 */
declare const editor: kwe_slides_api;

/**
 * Gives the number of slides, a blank and the texts joined by commas, so one string can be
 * compared as a whole or matched by its beginning, as with /^2 /.
 */
const slidesOf = (frame: Frame): Promise<string> =>
  frame.evaluate(() => {
    const texts = editor.presentation!.getCountedElements(true).map((element) => element.GetText());
    return `${editor.presentation!.Slides.length} ${texts.join()}`;
  });

test('who may only comment on slides answers others and changes nothing else, until he may', async () => {
  const room = await beginSession('talk.pptx', presentation);
  const [anna, ben] = [
    await joinSession(browser, room, 'Anna'),
    await joinSession(browser, room, 'Ben', false, 'comment'),
  ];
  // Each placed comment becomes one string with its replies behind it, so the expected value also
  // shows who wrote what and in which order.
  const said = (): Promise<string[]> =>
    anna.editor.evaluate(() =>
      editor.presentation!.placedComments().map(({ comment: { Data } }) => {
        return [Data, ...Data.m_aReplies].map((data) => `${data.m_sUserName}: ${data.GetText()}`).join(', ');
      }),
    );
  const { editor: frame, page } = ben;
  await anna.editor.getByRole('tab', { name: 'Review' }).click();
  await anna.editor.getByRole('button', { name: 'Comment', exact: true }).click();
  await anna.page.keyboard.type('Why?');
  await anna.page.keyboard.press('Control+Enter');

  await frame.getByRole('button', { name: 'Comments', exact: true }).first().click();
  await frame.locator('.comments-panel .comment-item').click();
  await frame.locator('.review-popover').getByRole('button', { name: 'Answer' }).click();
  await page.keyboard.type('So');
  await page.keyboard.press('Control+Enter');
  await expect.poll(said).toEqual(['Anna: Why?, Ben: So']);

  // Taken from Anna and compared below with Ben's own frame, so a change that was made on his side
  // alone would show as well.
  const before = await slidesOf(anna.editor);
  expect(await frame.locator('[data-slot=addslide] button').first().isDisabled()).toBe(true);
  await frame.locator('.slide-thumb').first().click();
  const told = await hearNotices(frame);
  const refusal = expect.stringContaining('You can comment on this document');
  await page.mouse.click(600, 600);
  await page.keyboard.press('x');
  await expect.poll(told).toEqual([refusal]);
  await frame.locator('.slide-thumb').first().click();
  for (const key of ['Enter', 'Control+D', 'Control+V']) await page.keyboard.press(key);
  // What no button offers is refused all the same, and said again to who has put the answer to the keys away.
  const addSlide = (): Promise<void> => frame.evaluate(() => editor.kwe_addSlide());
  // However many notices the three keys have added, the check below asks for exactly one more than
  // these.
  const earlier = await told();
  await frame.evaluate(() => document.querySelector<HTMLElement>('.quiet-notice .close')?.click());
  await addSlide();
  await expect.poll(told).toEqual([...earlier, refusal]);
  expect(await slidesOf(frame)).toBe(before);

  // The right is changed at the relay while Ben's page stays open. His editor has to leave view
  // mode before the call that was refused above is made again.
  await fetch(new URL(`relay/${room}/rights?member=Ben&rights=edit`, inject('address')), { method: 'POST' });
  await expect.poll(() => frame.evaluate(() => editor.isViewMode)).toBe(false);
  await addSlide();
  await expect.poll(() => slidesOf(anna.editor)).toMatch(/^2 /);
  expect(await said()).toEqual(['Anna: Why?, Ben: So']);
  expect([...anna.errors, ...ben.errors]).toEqual([]);
});

test('people see each other in the notes of a slide, and not on the slide', async () => {
  const room = await beginSession('talk.pptx', presentation);
  const [anna, ben] = [await joinSession(browser, room, 'Anna'), await joinSession(browser, room, 'Ben')];
  for (const { editor: frame } of [anna, ben]) {
    await frame.locator('#view').click();
    await frame.locator('[data-slot=notes] .btn').click();
    await frame.locator('.notes-pane').click();
  }
  await anna.page.keyboard.type('Greet all');
  // A part that isn't visible has no box and counts as 0, so a missing caret can't look like one
  // far to the right.
  const leftOf = async (part: string): Promise<number> =>
    (await ben.editor.locator(`.notes-text ${part}`).boundingBox())?.x ?? 0;
  const place = async (): Promise<number> => (await leftOf('.person-caret')) - (await leftOf('canvas'));
  await expect.poll(place).toBeGreaterThan(30);
  await anna.page.keyboard.press('Home');
  await expect.poll(async () => Math.abs(await place())).toBeLessThan(5);
  expect(await ben.editor.locator('#id_main .person-caret:visible').count()).toBe(0);
  expect([...anna.errors, ...ben.errors]).toEqual([]);
});

test('words whose slide another removes meanwhile can be written on the next one', async () => {
  const room = await beginSession('talk.pptx', presentation);
  const [anna, ben] = [await joinSession(browser, room, 'Anna'), await joinSession(browser, room, 'Ben')];
  await anna.editor.evaluate(() => editor.presentation!.duplicateSlide(0));
  await expect.poll(() => slidesOf(ben.editor)).toMatch(/^2 /);
  const cut = (people: readonly string[]): Promise<unknown> =>
    fetch(new URL(`relay/${room}/trouble`, inject('address')), {
      method: 'POST',
      body: JSON.stringify({ cut: people }),
    });
  await cut(['Anna']);
  // Anna writes on the second slide while the relay has her on its list, and Ben removes that
  // slide before the list is emptied. So her words arrive for a slide that is gone.
  await anna.page.mouse.click(...(await placeOnPage(anna.editor, 60, 40, 1)));
  await anna.page.keyboard.type('New words ');
  await ben.editor.evaluate(() => editor.presentation!.deleteSlide(1));
  await cut([]);
  await anna.editor.getByRole('button', { name: 'Write my words here' }).click();
  // One slide is left and it holds the words; the s flag lets the dot pass line breaks in the
  // texts.
  await expect.poll(() => slidesOf(ben.editor)).toMatch(/^1 .*New words/s);
  expect([...anna.errors, ...ben.errors]).toEqual([]);
});

test('no other slide is moved or removed than the one that somebody holds or has chosen, though another moves some', async () => {
  const room = await beginSession('talk.pptx', presentation);
  const [anna, ben] = [await joinSession(browser, room, 'Anna'), await joinSession(browser, room, 'Ben')];
  // Ids tell the slides apart where texts can't, since three of the four are duplicates of the
  // first.
  const idsOf = (frame: Frame): Promise<string[]> =>
    frame.evaluate(() => editor.presentation!.Slides.map((slide) => slide.Get_Id()));
  await anna.editor.evaluate(() => {
    for (let count = 0; count < 3; count++) editor.presentation!.duplicateSlide(0);
  });
  await expect.poll(async () => (await idsOf(ben.editor)).length).toBe(4);
  const [first, second, third, last] = await idsOf(ben.editor);
  // Anna puts the last of the four slides in front. The wait is for Ben's frame, because from then
  // on the same position in his list means another slide.
  const moveLast = async (): Promise<void> => {
    const before = await idsOf(ben.editor);
    await anna.editor.evaluate(() => {
      editor.goToPage(3);
      editor.kwe_moveSlides(0);
    });
    await expect.poll(() => idsOf(ben.editor)).not.toEqual(before);
  };
  const slides = ben.editor.locator('.slide-thumb');
  // Both places are read before anything moves: Ben holds the slide at index 1 and drags it to the
  // upper edge of the one at index 0.
  const [from, to] = [(await slides.nth(1).boundingBox())!, (await slides.nth(0).boundingBox())!];
  await ben.page.mouse.move(from.x + 50, from.y + 50);
  await ben.page.mouse.down();
  await ben.page.mouse.move(to.x + 50, to.y + 5, { steps: 5 });
  await moveLast();
  await ben.page.mouse.up();
  // This is the order that Anna's move alone gives, so Ben's drop has moved nothing, neither what
  // he held nor what came to its old position.
  expect(await idsOf(ben.editor)).toEqual([last, first, second, third]);
  // Those that are marked are those that go.
  await slides.nth(1).click();
  await slides.nth(2).click({ modifiers: ['Control'] });
  // Marked are first and second, at 1 and 2 of last, first, second, third. Anna's move makes that
  // third, last, first, second, so the marks have to go to 2 and 3, and Delete leaves third and
  // last.
  await moveLast();
  await expect
    .poll(() => slides.evaluateAll((all) => all.map((one) => one.ariaSelected)))
    .toEqual(['false', 'false', 'true', 'true']);
  await ben.page.keyboard.press('Delete');
  await expect.poll(() => idsOf(anna.editor)).toEqual([third, last]);
  expect([...anna.errors, ...ben.errors]).toEqual([]);
});
