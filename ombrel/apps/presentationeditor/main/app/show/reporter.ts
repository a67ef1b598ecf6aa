// The presenter's page: the slide that the audience sees, the next one, the notes and the time. The editor that has opened
// it sends what it shows, and gets back where to go.
import { Button } from '../../../../common/main/lib/component/Button.ts';
import { element, html, type Markup } from '../../../../common/main/lib/core/markup.ts';
import { Locale } from '../../../../common/main/lib/util/Locale.ts';
import { strings } from '../../../../common/main/lib/util/strings.ts';
import { type NextPicture, ownOrigin, type PresenterMessage, type PresenterState } from './presenterMessages.ts';
import { type ShowCommand, ShowKeys } from './showCommands.ts';
import { showTexts as t } from './texts.ts';

const editor = window.opener as Window | null;
/**
 * Without an opener, as when the page is opened by hand, nothing is sent. With one, the browser
 * delivers the message only if the opener has the origin that ownOrigin names.
 */
const send = (message: PresenterMessage): void => editor?.postMessage(message, ownOrigin());

/**
 * transferFromImageBitmap moves the pixels without a copy and leaves the bitmap empty, so a
 * picture can be shown only once. With null the canvas is merely hidden and keeps its size.
 */
function showPicture(canvas: HTMLCanvasElement, picture: ImageBitmap | null): void {
  canvas.hidden = !picture;
  if (!picture) return;
  canvas.width = picture.width;
  canvas.height = picture.height;
  canvas.getContext('bitmaprenderer')!.transferFromImageBitmap(picture);
}

/** The notes with their labels and what stands out in them. Size and colour are those of the page. */
function notesMarkup(lines: PresenterState['notes']): Markup {
  const partOf = ({ text, isBold, isItalic, isUnderlined }: (typeof lines)[number]['parts'][number]): Markup => {
    // Marks that are off yield false and are filtered out, so a bold and underlined part gets
    // "bold underlined", and a plain one gets no span at all.
    const cls = [isBold && 'bold', isItalic && 'italic', isUnderlined && 'underlined'].filter(Boolean).join(' ');
    return cls ? html`<span class="${cls}">${text}</span>` : html`${text}`;
  };
  const lineOf = ({ label, level, parts }: (typeof lines)[number]): Markup =>
    html`<p style="--level: ${level}">${label && html`<span class="label">${label}</span>`}<span>${parts.map(partOf)}</span></p>`;
  return html`<div>${lines.map(lineOf)}</div>`;
}

/** Minutes and seconds, and hours where there are any. */
function durationText(ms: number): string {
  // 3725000 ms are 3725 seconds, which give [1, 2, 5] and "01:02:05". For 65000 ms the hours are 0
  // and are cut off, which leaves "01:05".
  const seconds = Math.floor(ms / 1000);
  const parts = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60];
  return (parts[0] ? parts : parts.slice(1)).map((part) => String(part).padStart(2, '0')).join(':');
}

async function start(): Promise<void> {
  const folders = ['../../common/main/locale/', './locale/'].map((folder) => new URL(folder, location.href));
  const lang = new URLSearchParams(location.search).get('lang') ?? '';
  // The texts have to be loaded before the markup below reads them.
  await Locale.load(lang, folders);
  Locale.markPage(document);
  const page = element(html`<div class="reporter-page">
    <section class="reporter-current"><canvas hidden></canvas><p hidden>${t.textIsOver}</p></section>
    <section class="reporter-next"><h2>${t.textNextSlide}</h2><canvas hidden></canvas></section>
    <section class="reporter-notes" tabindex="0"></section>
    <footer class="reporter-tools" role="toolbar">
      <span class="reporter-time" role="timer"></span><span data-slot="back"></span><span class="reporter-place"></span
      ><span data-slot="on"></span><span data-slot="end"></span><span class="reporter-clock"></span>
    </footer>
  </div>`);
  const find = <E extends HTMLElement>(selector: string): E => page.querySelector<E>(selector)!;
  // A button only sends its command. The page itself changes when the editor answers with a new
  // state, so both show the same slide.
  const addButton = (slot: string, iconCls: string, ariaLabel: string, command: ShowCommand): void => {
    new Button({ cls: 'btn-toolbar', iconCls, ariaLabel })
      .render(find(`[data-slot=${slot}]`))
      .on('click', () => send(command));
  };
  addButton('back', 'btn-arrow-left', t.textPrevious, 'previous');
  addButton('on', 'btn-arrow-right', t.textNext, 'next');
  addButton('end', 'btn-close', t.textEnd, 'end');
  document.getElementById('viewport')!.append(page);
  document.getElementById('loading-mask')?.remove();

  // The time runs from the moment this page is built. It is counted anew from the clock at each
  // tick, so late or skipped ticks of the timer add no error.
  const begin = Date.now();
  const showTime = (): void => {
    find('.reporter-time').textContent = durationText(Date.now() - begin);
    // Where lang is falsy, the empty list lets the browser use its own language.
    find('.reporter-clock').textContent = new Date().toLocaleTimeString(lang || [], {
      hour: '2-digit',
      minute: '2-digit',
    });
  };
  showTime();
  setInterval(showTime, 1000);

  /** The notes that are there, and their slide. */
  let said = '';
  window.addEventListener('message', ({ source, data }: MessageEvent<PresenterState | NextPicture>) => {
    // Other windows can post messages here too; only those of the opener are taken.
    if (source !== editor) return;
    // The two kinds of message are told apart by the key "next" alone, so a PresenterState must
    // not get a field of that name.
    if ('next' in data) {
      showPicture(find('.reporter-next canvas'), data.next);
      return;
    }
    const { current, isCovered, notes, number, count } = data;
    showPicture(find('.reporter-current canvas'), current);
    // No current picture means that the show is past its last slide, and the text that says so
    // takes the place of the canvas.
    find('.reporter-current p').hidden = current !== null;
    find('.reporter-current').classList.toggle('covered', isCovered);
    find('.reporter-place').textContent = strings.format(t.textPlace, number, count);
    // Who reads on while more of the slide comes does not lose the line.
    const now = JSON.stringify([current && number, notes]);
    // Another step of slide 3 with the same notes gives the same string and ends here, before the
    // scroll place is reset. Without a picture the first entry is null instead of the number, so
    // the end of the show counts as a change.
    if (now === said) return;
    said = now;
    // Behind the last slide there is nothing to say.
    if (notes.length) find('.reporter-notes').replaceChildren(element(notesMarkup(notes)));
    else find('.reporter-notes').textContent = current ? t.textNoNotes : '';
    find('.reporter-notes').classList.toggle('empty', !notes.length);
    find('.reporter-notes').scrollTop = 0;
  });
  const picture = find<HTMLCanvasElement>('.reporter-current canvas');
  // Shares do not depend on how large either window shows the slide: a click 320 pixels from the
  // left on a canvas 640 wide is sent as x 0.5.
  picture.addEventListener('click', ({ offsetX, offsetY }) =>
    send({ x: offsetX / picture.clientWidth, y: offsetY / picture.clientHeight }),
  );
  // One instance serves all presses, as it keeps the digits typed so far: 1, 2 and Enter lead to
  // slide 12.
  const keys = new ShowKeys();
  window.addEventListener('keydown', (event) => {
    // Enter and the space bar already click the button that has the focus. Without this check, the
    // same press would also send "next".
    const isOnButton = (event.key === 'Enter' || event.key === ' ') && document.activeElement?.closest('.btn');
    // A reload would start the time again from zero. This stands before the check of the modifier
    // keys, so it also holds for F5 together with them.
    if (event.key === 'F5') event.preventDefault();
    if (event.ctrlKey || event.metaKey || event.altKey || isOnButton) return;
    const command = keys.commandOf(event.key);
    // A digit gives null as well, but commandOf has noted it for a later Enter.
    if (command === null) return;
    event.preventDefault();
    send(command);
  });
  // This comes last because a message that arrives before the listener is attached would be lost.
  send('ready');
}

// Where stopLoading is set on the window, the page is not built and the editor never hears
// "ready".
if (!window.stopLoading) void start();
