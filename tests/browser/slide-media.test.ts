/*
 * Checks sounds on slides by playing them in a running show. One test builds a file whose sound is
 * trimmed at its start and listens to the media events of two plays. The other adds two sounds
 * through the menu, saves, opens the saved bytes and starts both sounds, then changes the window
 * and the order of slides while the show runs. Both use the same WAV data made in memory.
 */
import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { encodePng } from '#converter/pictures/png.ts';
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import { devtoolsOf, useBrowser } from './browser.ts';
import { presentation } from './packages.ts';
import { fileOf, pickFile, savedByKey } from './pickedFile.ts';

const browser = useBrowser();

/** A second of silence. */
function silence(): Uint8Array {
  const rate = 8000;
  // A header of 44 bytes and then 8000 samples of one byte. In unsigned 8-bit sound 128 is the
  // middle, hence silence. The writes below cover the whole header, so none of the filling stays
  // in it.
  const bytes = Buffer.alloc(44 + rate, 128);
  // The four spaces hold the place of the file size, which is written at 4 below.
  bytes.write('RIFF    WAVEfmt ');
  bytes.write('data', 36);
  // Sizes and rates of 32 bits. The size at 4 leaves out the first 8 bytes: 36 + 8000 = 8036 of
  // 8044.
  for (const [place, value] of [
    [4, 36 + rate],
    [16, 16],
    [24, rate],
    [28, rate],
    [40, rate],
  ] as const)
    bytes.writeUInt32LE(value, place);
  // Fields of 16 bits: plain PCM, one channel, one byte for a sample frame, 8 bits for a sample.
  for (const [place, value] of [
    [20, 1],
    [22, 1],
    [32, 1],
    [34, 8],
  ] as const)
    bytes.writeUInt16LE(value, place);
  return bytes;
}

test('what a file leaves out at the start of a sound is not heard when it plays once more', async () => {
  const { page, errors } = await browser.open('about:blank');
  const cut =
    '<p:ext uri="{DAA4B4D4-6D71-4841-9C94-3DE7FCFB9230}"><p14:media r:embed="sound"><p14:trim st="600"/></p14:media></p:ext>';
  // The picture reaches from 3000000 to 5000000 both across and down. Its middle is thus as far
  // from the left as from the top, and the clicks below can use one share of the width for both.
  const picture = `<p:pic><p:nvPicPr><p:cNvPr id="3" name=""/><p:cNvPicPr/><p:nvPr><a:audioFile r:link="sound"/><p:extLst>${cut}</p:extLst></p:nvPr></p:nvPicPr><p:blipFill><a:blip r:embed="look"/></p:blipFill><p:spPr><a:xfrm><a:off x="3000000" y="3000000"/><a:ext cx="2000000" cy="2000000"/></a:xfrm><a:prstGeom prst="rect"/></p:spPr></p:pic>`;
  const { text, links } = presentation['ppt/s.xml']!;
  const slide = {
    text: text.replace('</p:spTree>', `${picture}</p:spTree>`),
    links: {
      ...links,
      sound: ['audio', 'ppt/media/sound.wav'] as const,
      look: ['image', 'ppt/media/look.png'] as const,
    },
  };
  const file = makePackage(
    { ...presentation, 'ppt/s.xml': slide },
    {
      'ppt/media/sound.wav': silence(),
      'ppt/media/look.png': encodePng({ width: 1, height: 1, channels: 1, colors: new Uint8Array(1) }),
    },
  );
  const frame = await pickFile(page, 'Talk.pptx', file);
  // The handle keeps the object alive in the page, so each jsonValue reads the counts of that
  // moment.
  const told = await frame.evaluateHandle(() => {
    const heard: number[] = [];
    const state = { heard, ends: 0 };
    const hear = ({ target }: Event): void => void heard.push((target as HTMLMediaElement).currentTime);
    // Media events do not bubble; the document hears them only while they are captured.
    document.addEventListener('timeupdate', hear, { capture: true });
    document.addEventListener('ended', () => state.ends++, { capture: true });
    return state;
  });
  await page.keyboard.press('F5');
  const stage = frame.locator('.show-stage canvas').first();
  const { width } = (await stage.boundingBox())!;
  for (const times of [1, 2]) {
    await stage.click({ position: { x: width * 0.44, y: width * 0.44 } });
    // The next click has to wait for the end, or it would meet a sound that still plays.
    await expect.poll(async () => (await told.jsonValue()).ends).toBe(times);
  }
  // The trim counts milliseconds and currentTime seconds: 600 is 0.6. The smallest time of both
  // plays counts, so a second play from the very start would show.
  expect(Math.min(...(await told.jsonValue()).heard)).toBeGreaterThanOrEqual(0.6);
  expect(errors).toEqual([]);
});

test('sounds that are added to a slide are in its file, and play together in the show of that', async () => {
  const { page, errors } = await browser.open('about:blank');
  const frame = await pickFile(page, 'Talk.pptx', makePackage(presentation));
  await frame.locator('#ins').click();
  for (const place of [1, 2]) {
    await frame.locator('[data-slot=media] .btn').click();
    // The wait begins before the click, so the chooser cannot open unheard.
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), frame.getByText('Sound…').click()]);
    await chooser.setFiles(fileOf(`silence${place}.wav`, silence(), 'audio/wav'));
    // The slide has one drawing already, so the sounds arrive at 1 and 2. The callback is asked
    // again until its drawing exists, and the move runs in the very call that ends the waiting,
    // hence once.
    await frame.waitForFunction((at) => {
      const { presentation } = (window as unknown as { editor: kwe_slides_api }).editor;
      const sound = presentation?.Slides[0]?.cSld.spTree[at];
      // Side by side, in the middle and at the left edge.
      if (sound && at === 2) presentation!.changeDrawings(0, () => sound.spPr!.xfrm!.setOffX(0));
      return sound !== undefined;
    }, place);
  }
  const saved = await savedByKey(page);
  const again = await pickFile(page, 'Talk.pptx', saved);
  await page.keyboard.press('F5');
  const stage = again.locator('.show-stage canvas').first();
  // Without a position the click lands in the middle, on the first sound; the next one meets the
  // second at the left edge.
  await stage.click();
  const { height } = (await stage.boundingBox())!;
  await stage.click({ position: { x: 10, y: height / 2 } });
  await again.waitForFunction(() =>
    [0, 1].every((index) => document.querySelectorAll('audio')[index]?.readyState === 4),
  );
  // Who turns the device wants to go on listening.
  const before = await stage.evaluate((canvas) => canvas.clientWidth);
  const devtools = await devtoolsOf(page);
  const upright = { width: 600, height: 900, deviceScaleFactor: 1, mobile: false };
  await devtools.send('Emulation.setDeviceMetricsOverride', upright);
  await expect.poll(() => stage.evaluate((canvas) => canvas.clientWidth)).not.toBe(before);
  // So do those who hear it while somebody puts another slide before theirs.
  await again.evaluate(() => {
    const { presentation } = (window as unknown as { editor: kwe_slides_api }).editor;
    presentation!.duplicateSlide(0);
    presentation!.moveSlide(0, 1);
  });
  // The copy now stands first and the slide being shown second, so the show has followed its slide
  // and not its number.
  await expect.poll(() => again.locator('.show-place').textContent()).toBe('2 of 2');
  // That nothing is removed cannot be polled for, so a removal gets some time to happen before the
  // count.
  await page.evaluate(() => new Promise((later) => setTimeout(later, 100)));
  expect(await again.locator('audio').count()).toBe(2);
  expect(errors).toEqual([]);
});
