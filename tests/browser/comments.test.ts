/*
 * Drives the document, slide and sheet editors in a browser through the life of a comment:
 * written, answered, settled, changed by others, filtered, moved, undone and removed. A test makes
 * a small package in memory, opens it with pickFile and acts by roles, keys, clicks or taps.
 * Results come from the panel's list, read by `said`, from the popover beside the text, or from
 * the document's own objects through frame.evaluate. Where the file matters, savedByKey gives its
 * bytes and pickFile opens them again. That returns a new frame, so locators made from the old one
 * have to be made anew.
 */
import type { Frame, Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { type MadePart, makePackage } from '#converter/package/testing/makePackage.ts';
import type { UserInfoParser } from '#pravik/common/base/UserInfoParser.ts';
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { useBrowser } from './browser.ts';
import { presentation, spreadsheet } from './packages.ts';
import { pickFile, savedByKey } from './pickedFile.ts';

// Comments stand beside their text and in a list; what people say there is in the file.

const browser = useBrowser();
/**
 * Describes the window inside the frame. The objects live there, so code that touches them has to
 * run within frame.evaluate, and just plain data comes back.
 */
type Editor = { editor: kwe_docs_api };
/**
 * The import is of a type alone: the class is the one found on the window of the frame, not one
 * loaded into the test.
 */
type Groups = { UserInfoParser: typeof UserInfoParser };

/**
 * With 'RangeStart' this gives <w:commentRangeStart w:id="0"/>. The id has to be that of the
 * comment in word/comments.xml, or the words and the comment don't meet.
 */
const mark = (name: string): string => `<w:comment${name} w:id="0"/>`;
const lines = Array.from({ length: 34 }, (_, index) => `<w:p><w:r><w:t>Line ${index}</w:t></w:r></w:p>`).join('');
const commented: Record<string, MadePart> = {
  'word/document.xml': {
    text: `<w:document><w:body>${lines}<w:p>${mark('RangeStart')}<w:r><w:t>commented text</w:t></w:r>${mark('RangeEnd')}<w:r>${mark('Reference')}</w:r></w:p></w:body></w:document>`,
    links: { c: ['comments', 'word/comments.xml'] },
  },
  'word/comments.xml': {
    text: '<w:comments><w:comment w:id="0" w:author="&lt;i&gt;Ann&lt;/i&gt;" w:date="2026-01-02T03:04:00Z"><w:p><w:r><w:t>Is &lt;b&gt;this&lt;/b&gt; right?</w:t></w:r></w:p></w:comment></w:comments>',
  },
};

/** Who said what, comment by comment: "+" stands before one that is settled. */
const said = (frame: Frame): Promise<string[]> =>
  frame.locator('.comments-panel .comment-item').evaluateAll((items) =>
    items.map((item) => {
      // The selector yields names and messages in the order of the page, so a comment and its
      // answers alternate: Ann asks "Why?" and Guest answers "So" gives "Ann|Why?|Guest|So". A box
      // that is open for writing adds nothing, unless it carries one of these classes.
      const texts = [...item.querySelectorAll('.author > b, .comment-message')].map(({ textContent }) => textContent);
      return `${item.classList.contains('resolved') ? '+' : ''}${texts.join('|')}`;
    }),
  );

test('a comment is answered, settled and joined by others, and all of it is in the file', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  let frame = await pickFile(page, 'Letter.docx', makePackage(commented));
  await frame.getByRole('button', { name: 'Comments' }).click();
  // The tags are escaped in the file, so they are part of the name and the text. Had the panel
  // taken them for markup, textContent would give "Ann" without them and the comparison would
  // fail.
  const ann = '<i>Ann</i>|Is <b>this</b> right?';
  await expect.poll(() => said(frame)).toEqual([ann]);

  // A click in the list brings up the popover beside the text, where the answer is then written.
  await frame.locator('.comments-panel .comment-item').click();
  const popover = frame.locator('.review-popover');
  await popover.getByRole('button', { name: 'Answer' }).click();
  await page.keyboard.type('Yes');
  // Another press on a button discards nothing that was typed.
  await popover.getByRole('button', { name: 'Edit' }).click();
  // Sends the answer. That "Yes" arrives whole shows that the press on Edit before it neither
  // emptied nor replaced the box.
  await page.keyboard.press('Control+Enter');
  await expect.poll(() => said(frame)).toEqual([`${ann}|Guest|Yes`]);
  // The answer is one step of the history: a single undo takes it away whole and leaves Ann's
  // comment.
  await page.keyboard.press('Control+Z');
  await expect.poll(() => said(frame)).toEqual([ann]);
  // Nothing is checked right after the redo, but the next expectation wants "Yes" again together
  // with the plus sign, so it proves both the redo and the settling.
  await page.keyboard.press('Control+Y');
  await popover.getByRole('button', { name: 'Settle' }).click();
  await expect.poll(() => said(frame)).toEqual([`+${ann}|Guest|Yes`]);

  // Takes the cursor from the commented words at the end of the document to its start, so the new
  // comment gets a place of its own.
  await page.keyboard.press('Control+Home');
  await frame.getByRole('tab', { name: 'Review' }).click();
  // Without `exact` the name is matched by part, so "Comment" would also find the "Comments"
  // button, and a locator that finds two elements refuses the click.
  await frame.getByRole('button', { name: 'Comment', exact: true }).click();
  await page.keyboard.type('A new one');
  await popover.getByRole('button', { name: 'Add' }).click();
  // The state that the rest of the test comes back to: after a comment is given up, after the undo
  // and after the file is opened again. The filter's result is cut from it, too.
  const all = ['Guest|A new one', `+${ann}|Guest|Yes`];
  await expect.poll(() => said(frame)).toEqual(all);

  // Who gives up a new one is not led to the next one of somebody else.
  await frame.getByRole('button', { name: 'Comment', exact: true }).click();
  // Gives up the comment just begun, before anything was typed. The popover is then closed, and
  // the comment added next must not open it.
  await page.keyboard.press('Escape');
  await frame.evaluate(() => {
    // Inside this callback `document` is the editor's document and hides the one of the page.
    const { logicDocument: document } = (window as unknown as Editor).editor;
    const [comment] = Object.values(document!.Comments.GetAllComments());
    // A copy is added, so the new comment shares no data with the first. The change goes through
    // `edit`, which makes it one step that the Control+Z below takes back.
    document!.edit(0, () => document!.AddComment(comment!.GetData().Copy()));
  });
  expect(await popover.isVisible()).toBe(false);
  await page.keyboard.press('Control+Z');
  await expect.poll(() => said(frame)).toEqual(all);

  // What somebody has begun to write stays while he looks at something else.
  const list = frame.locator('.comments-panel');
  // The first Edit belongs to "A new one", which heads the list. Typing goes on at the end of its
  // text, hence "A new one, begun".
  await list.getByRole('button', { name: 'Edit' }).first().click();
  await page.keyboard.type(', begun');
  // Opens a second box further down. The Escape after it gives up this one, while the text begun
  // in the first has to stay.
  await list.getByRole('button', { name: 'Edit' }).last().click();
  await page.keyboard.press('Escape');
  // The panel is closed, the text is clicked and the panel opened again: the begun text has to
  // outlive the list being put away, not just the loss of focus.
  await list.locator('#comments-btn-close button').click();
  await frame.locator('#editor_sdk').click();
  await frame.getByRole('button', { name: 'Comments' }).last().click();
  expect(await list.getByRole('textbox').first().inputValue()).toBe('A new one, begun');
  // Drops the begun text. Text that is left waiting in a box is written when the document is
  // saved, as the next tests show, so without this the file would hold ", begun" and differ from
  // `all`.
  await list.getByRole('button', { name: 'Cancel' }).click();

  // From here `frame` is the newly opened file; `popover` and `list` still point into the one
  // before, so what follows asks `frame` again.
  frame = await pickFile(page, 'Letter.docx', await savedByKey(page));
  await frame.getByRole('button', { name: 'Comments' }).click();
  await expect.poll(() => said(frame)).toEqual(all);

  // A filter goes on as comments are settled, and hides none beside the text.
  const panel = frame.locator('.comments-panel');
  await panel.locator('#comments-btn-sort button').click();
  // The entry opens a further menu when the pointer rests on it, and "Open ones" can't be clicked
  // before that.
  await frame.locator('.menu-item:visible', { hasText: 'All comments' }).hover();
  await frame.locator('.menu-item:visible', { hasText: 'Open ones' }).click();
  // The filter leaves what isn't settled: of the two in `all`, just "Guest|A new one".
  await expect.poll(() => said(frame)).toEqual(all.slice(0, 1));
  // Read before the comment is settled, because the item then leaves the filtered list and its id
  // could no longer be found there.
  const uid = await panel.locator('.comment-item').getAttribute('data-uid');
  await panel.getByRole('button', { name: 'Settle' }).click();
  await expect.poll(() => said(frame)).toEqual([]);
  // The list is empty now, so the comment is called by its id. The popover has to show it although
  // the filter keeps it out of the list.
  await frame.evaluate((id) => (window as unknown as Editor).editor.kwe_showComment(id!, false), uid);
  await frame.locator('.review-popover').getByText('A new one').waitFor();
  expect(errors).toEqual([]);
});

// Two drafts wait in one popover while the comments under them change. A draft has to follow its
// own comment or answer, not a position, and turns into a real one when the document is saved.
test('texts that somebody has begun about comments on the same words come back, each to its own', async () => {
  // Puts the marks of both ids side by side, so the two ranges cover exactly the same words and a
  // click there shows both comments at once.
  const marks = (name: string): string => [0, 1].map((id) => `<w:comment${name} w:id="${id}"/>`).join('');
  // The times differ by one second: Question 0 at 03:04:00, Question 1 at 03:04:01. The list is
  // expected with Question 1 first, the popover with Question 0 first.
  const comments = [0, 1].map(
    (id) =>
      `<w:comment w:id="${id}" w:author="Ann" w:date="2026-01-02T03:04:0${id}Z"><w:p><w:r><w:t>Question ${id}</w:t></w:r></w:p></w:comment>`,
  );
  const file = makePackage({
    'word/document.xml': {
      text: `<w:document><w:body><w:p>${marks('RangeStart')}<w:r><w:t>commented text</w:t></w:r>${marks('RangeEnd')}</w:p>${lines}</w:body></w:document>`,
      links: { c: ['comments', 'word/comments.xml'] },
    },
    'word/comments.xml': { text: `<w:comments>${comments.join('')}</w:comments>` },
  });
  const { page, errors } = await browser.reopen('about:blank');
  const frame = await pickFile(page, 'Letter.docx', file);
  await frame.getByRole('button', { name: 'Comments' }).click();
  const popover = frame.locator('.review-popover');
  // The text is matched by part, so an item is still found after its comment has become "Question
  // 1?".
  const about = (id: number): Locator => popover.locator('.comment-item', { hasText: `Question ${id}` });
  // toWindow counts from the corner of the frame, the mouse from that of the page. The corner is
  // added to bridge the two.
  const corner = (await (await frame.frameElement()).boundingBox())!;
  // Lines are counted from the commented one, which is 0 and opens the popover; any other line
  // given here closes it. The wait at the end makes sure that the popover has followed before the
  // next step reads it.
  const clickLine = async (line: number): Promise<void> => {
    const { X, Y } = await frame.evaluate((index) => {
      const { logicDocument, WordControl } = (window as unknown as Editor).editor;
      const [comment] = Object.values(logicDocument!.Comments.GetAllComments());
      const { X: x, Y: y, H, PageNum } = comment!.m_oStartInfo;
      return WordControl.toWindow(x + 5, y + H * (index + 0.5), PageNum);
    }, line);
    await page.mouse.click(corner.x + X, corner.y + Y);
    await expect.poll(() => popover.isVisible()).toBe(line === 0);
  };
  // Reads the boxes from top to bottom without waiting, so an expectation on it compares what
  // stands there at that moment.
  const written = async (): Promise<string[]> =>
    Promise.all((await popover.getByRole('textbox').all()).map((box) => box.inputValue()));
  /** What stands in the boxes after somebody has gone on in the text and come back. */
  const comeBack = async (): Promise<string[]> => {
    // Leaving closes the popover, so the boxes read after the return have been filled again from
    // what was kept.
    await clickLine(5);
    await clickLine(0);
    return written();
  };
  /** Others answer both comments, and change the second one. */
  const othersAnswer = (): Promise<void> =>
    frame.evaluate(() => {
      const { editor } = window as unknown as Editor;
      const { Comments: comments } = editor.logicDocument!;
      for (const [id, comment] of Object.entries(comments.GetAllComments())) {
        // The event goes out before the change, so the boxes have to live through both.
        editor.sendEvent('kwe_onLockComment', id, '');
        // The data is copied, so the comment in the document stays as it is until EditComment puts
        // the changed copy in its place.
        const data = comment.GetData().Copy();
        // Made from the comment's own data, so it carries the same author. The replies are
        // emptied, since the copy would otherwise bring along those that the comment already has.
        const answer = Object.assign(data.Copy(), { m_sText: 'Other', m_sQVTime: '1', m_aReplies: [] });
        // The new answer goes in front and moves the others down by one. In the second round
        // "Second" goes from index 1 to 2 while it is being edited, so a draft bound to the index
        // would end up in the wrong answer.
        data.m_aReplies.unshift(answer);
        // The text has to match exactly, so the second round leaves "Question 1?" without another
        // question mark.
        if (data.m_sText === 'Question 1') data.m_sText += '?';
        editor.logicDocument!.edit(0, () => editor.logicDocument!.EditComment(id, data));
      }
    });

  await clickLine(0);
  // The position doubles as the id of the comment: "First" is written about Question 0, "Second"
  // about Question 1.
  for (const [id, text] of ['First', 'Second'].entries()) {
    await about(id).getByRole('button', { name: 'Answer' }).click();
    await page.keyboard.type(text);
  }
  expect(await comeBack()).toEqual(['First', 'Second']);
  await othersAnswer();
  // The popover was open during the change, so this shows that drawing it anew keeps what stands
  // in the boxes.
  expect(await written()).toEqual(['First', 'Second']);
  await clickLine(5);
  // Who answers in the list is led to what waits.
  const listed = frame.locator('.comments-panel .comment-item', { hasText: 'Question 1' });
  await listed.getByRole('button', { name: 'Answer' }).click();
  // inputValue fails if there is more than one box. So the popover called from the list shows one
  // alone, the draft about Question 1.
  expect(await popover.getByRole('textbox').inputValue()).toBe('Second');
  await clickLine(7);
  // Called for the saving itself; the bytes aren't used. Saving turns both drafts into answers by
  // Guest, though nobody has pressed a button to send them.
  await savedByKey(page);
  await expect
    .poll(() => said(frame))
    .toEqual(['Ann|Question 1?|Ann|Other|Guest|Second', 'Ann|Question 0|Ann|Other|Guest|First']);

  // So do a comment and an answer that are being changed.
  await clickLine(0);
  // Within an item the first Edit belongs to the comment and the last one to its latest answer. So
  // Question 0 is changed itself, while for Question 1 it is the answer "Second".
  await about(0).getByRole('button', { name: 'Edit' }).first().click();
  await page.keyboard.type('!');
  await about(1).getByRole('button', { name: 'Edit' }).last().click();
  await page.keyboard.type(' thought');
  expect(await comeBack()).toEqual(['Question 0!', 'Second thought']);
  await othersAnswer();
  expect(await written()).toEqual(['Question 0!', 'Second thought']);
  await clickLine(5);
  await savedByKey(page);
  // Whoever changes a comment becomes its author: "Question 0!" now stands under Guest. Its two
  // answers by others are still Ann's, as they were copied while the comment was hers.
  await expect
    .poll(() => said(frame))
    .toEqual([
      'Ann|Question 1?|Ann|Other|Ann|Other|Guest|Second thought',
      'Guest|Question 0!|Ann|Other|Ann|Other|Guest|First',
    ]);
  expect(errors).toEqual([]);
});

// A row gives the file name, its parts and the text that the quote of the comment must contain:
// the words at the cursor, the cell or the slide.
test.each([
  [
    'Letter.docx',
    {
      'word/document.xml': {
        text: `<w:document><w:body><w:p><w:r><w:t>First</w:t></w:r></w:p>${lines}</w:body></w:document>`,
      },
    },
    'First',
  ],
  ['Costs.xlsx', spreadsheet, ' A1'],
  ['Deck.pptx', presentation, '#1'],
])(
  'a new comment that somebody has written and left is in the file, where he began it: %s',
  async (name, parts, place) => {
    const { page, errors } = await browser.reopen('about:blank');
    let frame = await pickFile(page, name, makePackage(parts));
    await frame.getByRole('tab', { name: 'Review' }).click();
    await frame.getByRole('button', { name: 'Comment', exact: true }).click();
    await page.keyboard.type('Left');
    // The click leaves the box without pressing Add. Saving alone has to bring the text into the
    // file.
    await frame.locator('#editor_sdk').click();
    frame = await pickFile(page, name, await savedByKey(page));
    await frame.getByRole('button', { name: 'Comments' }).click();
    await expect.poll(() => said(frame)).toEqual(['Guest|Left']);
    // The quote is read from the file opened again, so the place, too, was saved with the comment.
    expect(await frame.locator('.comments-panel .comment-quote').innerText()).toContain(place);
    expect(errors).toEqual([]);
  },
);

test('a comment leaves when somebody goes on to a tracked change, and comes when it is chosen from far away', async () => {
  const { page, errors } = await browser.reopen('about:blank', {
    viewport: { width: 390, height: 780 },
    hasTouch: true,
    isMobile: true,
  });
  const inserted = '<w:ins w:id="9" w:author="Ben"><w:r><w:t>changed text</w:t></w:r></w:ins>';
  const body = commented['word/document.xml']!.text as string;
  // One change comes right after the commented words, the other after 34 + 34 = 68 more lines,
  // which puts it on a further page.
  const far = body.replace('</w:body>', `<w:p>${inserted}</w:p>${lines}${lines}<w:p>${inserted}</w:p></w:body>`);
  // Only the text of the document is replaced. Its links have to stay, as they lead to
  // word/comments.xml.
  const file = makePackage({ ...commented, 'word/document.xml': { ...commented['word/document.xml']!, text: far } });
  const frame = await pickFile(page, 'Letter.docx', file);
  const popover = frame.locator('.review-popover');
  // Tells whether the comment and the change are in sight, in this order. Expecting the pair shows
  // that the one has made room for the other.
  const shown = async (): Promise<boolean[]> =>
    Promise.all(['right?', 'changed text'].map((text) => popover.getByText(text).isVisible()));
  const choose = async (): Promise<void> => {
    await frame.getByRole('button', { name: 'Comments', exact: true }).tap();
    await frame.locator('.comments-panel .comment-message').tap();
    await expect.poll(shown).toEqual([true, false]);
  };
  // On a narrow screen the tabs are in a menu, which the button with the name of the present tab
  // opens.
  await frame.getByRole('button', { name: 'Home', exact: true }).tap();
  await frame.getByRole('menuitemradio', { name: 'Review' }).tap();
  await choose();
  // The one is on the same page, the other on another.
  for (let change = 0; change < 2; change++) {
    await frame.getByRole('button', { name: 'Next', exact: true }).tap();
    await expect.poll(shown).toEqual([false, true]);
  }
  // The view now stands at the far change, pages below the comment. Choosing it in the list has to
  // bring it back all the same.
  await choose();
  expect(errors).toEqual([]);
});

test('on a phone, who goes from change to change sees the one, too, with which the document opens', async () => {
  const { page, errors } = await browser.reopen('about:blank', {
    viewport: { width: 390, height: 780 },
    hasTouch: true,
    isMobile: true,
  });
  // The change is the very first thing in the document, where the cursor stands at the start, and
  // there is no other. Next has to stop at it instead of looking beyond.
  const first = '<w:p><w:ins w:id="9" w:author="Ben"><w:r><w:t>changed text</w:t></w:r></w:ins></w:p>';
  const file = makePackage({
    'word/document.xml': { text: `<w:document><w:body>${first}${lines}</w:body></w:document>` },
  });
  const frame = await pickFile(page, 'Letter.docx', file);
  await frame.getByRole('button', { name: 'Home', exact: true }).tap();
  await frame.getByRole('menuitemradio', { name: 'Review' }).tap();
  await frame.getByRole('button', { name: 'Next', exact: true }).tap();
  await frame.locator('.review-popover').getByText('changed text').waitFor();
  expect(errors).toEqual([]);
});

test('on slides a comment has an icon, which opens and moves it, and new ones are in the file', async () => {
  // authorId has to be the id of an entry in ppt/a.xml below, from which the name "Ann" comes.
  const comment =
    '<p:cm authorId="1" dt="2026-01-02T03:04:05" idx="1"><p:pos x="2266" y="2266"/><p:text>Why?</p:text></p:cm>';
  const slide = presentation['ppt/s.xml']!;
  // The parts are spread first and their links extended, so the presentation keeps its own links
  // and gains those to the authors and comments.
  const file = makePackage({
    ...presentation,
    'ppt/presentation.xml': {
      ...presentation['ppt/presentation.xml']!,
      links: { ...presentation['ppt/presentation.xml']!.links, a: ['commentAuthors', 'ppt/a.xml'] },
    },
    'ppt/a.xml': {
      text: '<p:cmAuthorLst><p:cmAuthor id="1" name="Ann" initials="A" lastIdx="1" clrIdx="0"/></p:cmAuthorLst>',
    },
    'ppt/s.xml': { ...slide, links: { ...slide.links, c: ['comments', 'ppt/c.xml'] } },
    'ppt/c.xml': { text: `<p:cmLst>${comment}</p:cmLst>` },
  });
  const { page, errors } = await browser.reopen('about:blank');
  let frame = await pickFile(page, 'Deck.pptx', file);
  const popover = frame.locator('.review-popover');
  /** In pixels of the page. */
  const iconOf = (index: number): Promise<{ x: number; y: number }> =>
    frame.evaluate((number) => {
      // `frame` is looked up at each call, so after the file is opened again this measures the new
      // one. The 10 pixels lead from the corner of the icon into it.
      const { editor } = window as unknown as { editor: kwe_slides_api };
      const { comment, page } = editor.presentation!.placedComments()[number]!;
      const { X, Y } = editor.WordControl.toWindow(comment.x, comment.y, page);
      return { x: X + 10, y: Y + 10 };
    }, index);
  const corner = (await (await frame.frameElement()).boundingBox())!;
  // Kept from before the drag; both the start of the drag and the distance in the end are measured
  // from it.
  const first = await iconOf(0);
  await page.mouse.click(corner.x + first.x, corner.y + first.y);
  await popover.getByText('Why?').waitFor();
  await popover.getByRole('button', { name: 'Answer' }).click();
  await page.keyboard.type('So');
  await page.keyboard.press('Control+Enter');

  await page.mouse.move(corner.x + first.x, corner.y + first.y);
  await page.mouse.down();
  // Goes in four steps, so the editor gets moves on the way, as from a hand, and not just the end
  // point.
  await page.mouse.move(corner.x + first.x + 100, corner.y + first.y, { steps: 4 });
  await page.mouse.up();
  // A precision of -1 allows a difference of less than 5, so 97 pixels would pass and 94 would
  // not.
  expect((await iconOf(0)).x - first.x).toBeCloseTo(100, -1);

  await frame.getByRole('tab', { name: 'Review' }).click();
  await frame.getByRole('button', { name: 'Comment', exact: true }).click();
  await page.keyboard.type('A new one');
  await popover.getByRole('button', { name: 'Add' }).click();
  frame = await pickFile(page, 'Deck.pptx', await savedByKey(page));
  await frame.getByRole('button', { name: 'Comments' }).click();
  await expect.poll(() => said(frame)).toEqual(['Guest|A new one', 'Ann|Why?|Guest|So']);

  // Delete removes what the person may remove.
  const allow = (remove: string[]): Promise<void> =>
    frame.evaluate((groups) => {
      // Runs inside the frame and changes the rights of the open editor, so they can differ from
      // one key press to the next without opening the file again.
      const { UserInfoParser } = (window as unknown as { Common: { Utils: Groups } }).Common.Utils;
      UserInfoParser.setParser(true);
      UserInfoParser.setCommentPermissions({ remove: groups });
    }, remove);
  const second = await iconOf(0);
  // `corner` was measured for the frame before. This holds as long as the new one stands at the
  // same place in the page.
  await page.mouse.click(corner.x + second.x, corner.y + second.y);
  await frame.locator('.review-popover').getByText('Why?').waitFor();
  await allow(['Staff']);
  await page.keyboard.press('Delete');
  await allow(['']);
  // The refused press has left both comments. The icon stays chosen, so the second Delete needs no
  // new click.
  expect(await said(frame)).toHaveLength(2);
  await page.keyboard.press('Delete');
  await expect.poll(() => said(frame)).toEqual(['Guest|A new one']);
  expect(errors).toEqual([]);
});

test('a comment on a cell, called from the ribbon, takes the keys: the cell keeps what it holds', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  const frame = await pickFile(page, 'Costs.xlsx', makePackage(spreadsheet));
  await frame.getByRole('button', { name: 'Comments' }).click();
  await frame.getByRole('tab', { name: 'Review' }).click();
  const button = frame.getByRole('button', { name: 'Comment', exact: true });
  await button.click();
  await page.keyboard.type('Why?');
  await page.keyboard.press('Control+Enter');
  await expect.poll(() => said(frame)).toEqual(['Guest|Why?']);
  // The cell has a comment by now, so the same button begins an answer to it: the result is one
  // item with two voices, not two items.
  await button.click();
  await page.keyboard.type('So');
  await page.keyboard.press('Control+Enter');
  await expect.poll(() => said(frame)).toEqual(['Guest|Why?|Guest|So']);
  expect(errors).toEqual([]);
});

test('who goes from comment to comment of a sheet sees that of the cell, however far away it is', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  const frame = await pickFile(page, 'Costs.xlsx', makePackage(spreadsheet));
  await frame.getByRole('tab', { name: 'Review' }).click();
  // The field that names the chosen cell. Filling it and pressing Enter goes there; later it tells
  // where Next has led.
  const name = frame.getByLabel('Cell', { exact: true });
  for (const [cell, text] of [
    ['A1', 'Near'],
    ['A300', 'Far'],
  ] as const) {
    await name.fill(cell);
    await name.press('Enter');
    await frame.getByRole('button', { name: 'Comment', exact: true }).click();
    await page.keyboard.type(text);
    await page.keyboard.press('Control+Enter');
  }
  // The writing has ended at A300, so the first Next has to go round to A1, and the second has to
  // scroll back down to A300.
  for (const [cell, text] of [
    ['A1', 'Near'],
    ['A300', 'Far'],
  ] as const) {
    // The words on the button may be parted by a line break or a blank, or by nothing, and the
    // pattern takes them all.
    await frame.getByRole('button', { name: /Next\s*comment/ }).click();
    await expect.poll(() => name.inputValue()).toBe(cell);
    await expect.poll(() => frame.locator('.review-popover').innerText()).toContain(text);
  }
  expect(errors).toEqual([]);
});

test('on a phone a comment comes back with undo, and its text stays above the sheet and the keyboard', async () => {
  const { page } = await browser.reopen('about:blank', {
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
  });
  const frame = await pickFile(page, 'Letter.docx', makePackage(commented));
  // Measured anew at each call, since the document scrolls when the sheet or the keyboard needs
  // room.
  const placeOfText = () =>
    frame.evaluate(() => {
      const { logicDocument, WordControl } = (window as unknown as Editor).editor;
      const [comment] = Object.values(logicDocument!.Comments.GetAllComments());
      const { X, Y, H, PageNum } = comment!.m_oStartInfo;
      return { top: WordControl.toWindow(X + 5, Y, PageNum), bottom: WordControl.toWindow(X + 5, Y + H, PageNum) };
    });
  const box = (await (await frame.frameElement()).boundingBox())!;
  const tapText = async (): Promise<void> => {
    const { top, bottom } = await placeOfText();
    // Halfway down the line of text: with its top at 200 and its bottom at 220, the tap lands at
    // 210.
    await page.touchscreen.tap(box.x + top.X, box.y + (top.Y + bottom.Y) / 2);
  };
  const sheet = frame.locator('.review-popover');
  await tapText();
  await sheet.getByRole('button', { name: 'Settle' }).tap();
  await expect.poll(() => sheet.isVisible()).toBe(false);
  await frame.getByRole('button', { name: 'Undo' }).tap();
  // A second tap in less time would choose the word.
  await page.waitForTimeout(600);
  await tapText();
  await expect.poll(() => sheet.isVisible()).toBe(true);
  // It leaves what is written there in sight.
  await page.keyboard.type('x');
  await expect.poll(() => sheet.isVisible()).toBe(false);
  await page.waitForTimeout(600);
  await tapText();
  await sheet.getByRole('button', { name: 'Answer' }).tap();
  // The keyboard comes up.
  await page.setViewportSize({ width: 390, height: 500 });
  await page.keyboard.type('Yes');
  const isSeen = async (): Promise<boolean> =>
    (await placeOfText()).bottom.Y < (await sheet.evaluate((element) => element.getBoundingClientRect().top));
  await expect.poll(isSeen).toBe(true);
  // The same button begins an answer and, once something is written, sends it.
  await sheet.getByRole('button', { name: 'Answer' }).tap();
  await expect.poll(() => sheet.locator('.comment-reply').textContent()).toContain('Yes');

  // Who goes on in the text has said what stands in the box, too, as soon as the document is saved; and who settles it at once.
  const kept = (): Promise<unknown[]> =>
    frame.evaluate(() => {
      const [comment] = Object.values((window as unknown as Editor).editor.logicDocument!.Comments.GetAllComments());
      const data = comment!.GetData();
      return [data.m_bSolved, ...data.m_aReplies.map((reply) => reply.m_sText)];
    });
  await sheet.getByRole('button', { name: 'Answer' }).tap();
  await page.keyboard.type('Today');
  const { top } = await placeOfText();
  // The tap goes 30 pixels above the commented line. This is polled and may tap more than once, so
  // it waits 600 milliseconds each time to keep two taps from counting as a double one.
  const goOn = async (): Promise<boolean> => {
    await page.touchscreen.tap(box.x + top.X, box.y + top.Y - 30);
    await page.waitForTimeout(600);
    return sheet.isVisible();
  };
  await expect.poll(goOn).toBe(false);
  await frame.getByRole('button', { name: 'Save' }).tap();
  await expect.poll(kept).toEqual([false, 'Yes', 'Today']);
  await tapText();
  await sheet.getByRole('button', { name: 'Answer' }).tap();
  await page.keyboard.type('Paid');
  await sheet.getByRole('button', { name: 'Settle' }).tap();
  // No saving comes in between here: Settle itself has to take "Paid" out of the box and keep it
  // as an answer.
  await expect.poll(kept).toEqual([true, 'Yes', 'Today', 'Paid']);
});
