/*
 * Presses buttons in PDF files made in memory, and checks what their actions do to the values of
 * fields, the current page and the events that reach the editor. Two helpers write annotations as
 * PDF source, and a bare editor collects the events in an array. The steps of the first test build
 * on each other: values and page carry over from one press to the next, so their order matters.
 */
import { expect, test } from 'vitest';
import { setEditor } from '../../common/base/globals.ts';
import { madeDocument } from '../testing/madePdf.ts';
import { openPdf } from '../testing/openedPdf.ts';

const widget = (entries: string): string =>
  `<< /Type /Annot /Subtype /Widget /Rect [72 100 172 120] /F 4 ${entries} >>`;
const button = (name: string, action: string): string => widget(`/FT /Btn /Ff 65536 /T (${name}) /A << ${action} >>`);

/**
 * The last button names itself as object 15, so that must remain its number when annotations are
 * added or taken away.
 */
const bytes = madeDocument([
  {
    annotations: [
      widget('/FT /Tx /T (name) /V (Ann) /DV (\\304rger \\(x\\)) /DA (/Helv 12 Tf 0 g)'),
      widget('/FT /Tx /T (town) /V (Rome) /DA (/Helv 12 Tf 0 g)'),
      widget(
        '/FT /Ch /Ff 131072 /T (land) /V (at) /DV (cl) /Opt [[(at) (Austria)] [(cl) (Chile)]] /DA (/Helv 12 Tf 0 g)',
      ),
      button('all', '/S /ResetForm'),
      button('one', '/S /ResetForm /Fields [(town)]'),
      button('others', '/S /ResetForm /Fields [(town)] /Flags 1'),
      button('next', '/S /Named /N /NextPage'),
      button('web', '/S /URI /URI (https://example.com/a\\(b\\))'),
      button('script', '/S /JavaScript /JS (app.alert\\(1\\)) /Next << /S /Named /N /FirstPage >>'),
      button('address', '/S /URI /URI (javascript:app.alert\\(1\\))'),
      // It is its own action, and follows itself.
      widget('/FT /Btn /Ff 65536 /T (loop) /A 15 0 R /S /Named /N /LastPage /Next [15 0 R 15 0 R]'),
    ],
  },
  {},
]);
test('buttons reset fields, turn pages and follow links, and say that they run no scripts', async () => {
  const events: unknown[][] = [];
  const document = await openPdf(bytes);
  setEditor({
    pdf: document,
    logicDocument: document,
    sendEvent: (...event: unknown[]) => events.push(event),
  } as never);
  const press = (name: string): Promise<void> => document.pressButton(document.GetAllWidgets(name)[0]!);
  const values = (): string =>
    document.fields
      .slice(0, 3)
      .map(({ value }) => value)
      .join('|');
  // Only the town is listed, and it has no /DV: Rome becomes empty, the other two stay.
  await press('one');
  expect(values()).toBe('Ann||Austria');
  // With /Flags 1 the list tells what to spare. The name takes its /DV, where octal 304 is Ä, and
  // the land goes from at to cl, which reads as Chile.
  await press('others');
  expect(values()).toBe('Ärger (x)||Chile');
  // Each reset is one step, however many fields it changes.
  document.Document_Undo();
  document.Document_Undo();
  expect(values()).toBe('Ann|Rome|Austria');
  await press('all');
  expect(values()).toBe('Ärger (x)||Chile');
  await press('next');
  expect(document.CurPage).toBe(1);
  // Emptied in place, since sendEvent goes on pushing to this same array.
  events.length = 0;
  await press('web');
  await press('script');
  await press('address');
  // The script is refused, but the action after it still runs and leads from page 1 back to 0.
  expect(document.CurPage).toBe(0);
  expect(events.filter(([name]) => /Hyperlink|Refused/.test(String(name)))).toEqual([
    ['kwe_onHyperlinkClick', 'https://example.com/a(b)'],
    ['kwe_onPdfButtonRefused'],
    ['kwe_onPdfButtonRefused'],
  ]);
  // This must come to an end although the action follows itself twice over.
  await press('loop');
  expect(document.CurPage).toBe(1);
});

test('buttons of damaged and hostile files do what can be done, and open one address', async () => {
  const attached = String.fromCharCode(...madeDocument([{ annotations: [button('a', '/S /Named /N /NextPage')] }]));
  const again = '<< /S /URI /URI (https://example.com/b) >>';
  const made = madeDocument(
    [
      {
        annotations: [
          widget('/FT /Tx /T (says) /V (no) /DV (Don\\220t) /DA (/Helv 12 Tf 0 g)'),
          button('missing', '/S /ResetForm /Fields [(says) 999 0 R] /Next 998 0 R'),
          button('many', `/S /URI /URI (https://example.com/a) /Next [${again.repeat(1000)}]`),
        ],
      },
    ],
    // A file within the file has objects with the same numbers.
    [{ dictionary: '/Type /EmbeddedFile', stream: attached }, '<< /Type /Filespec /F (a.pdf) /EF << /F 4 0 R >> >>'],
    '/Names << /EmbeddedFiles << /Names [(a.pdf) 5 0 R] >> >>',
  );
  const document = await openPdf(made);
  const events: unknown[][] = [];
  setEditor({
    pdf: document,
    logicDocument: document,
    sendEvent: (...event: unknown[]) => events.push(event),
  } as never);
  for (const name of ['missing', 'many']) await document.pressButton(document.GetAllWidgets(name)[0]!);
  // The missing object 999 in the list doesn't keep the field beside it from its reset. Octal 220
  // is the curly apostrophe.
  expect(document.fields[0]!.value).toBe('Don’t');
  // Of 1001 chained addresses only the first gets out.
  expect(events.filter(([name]) => /Hyperlink|Refused/.test(String(name)))).toEqual([
    ['kwe_onHyperlinkClick', 'https://example.com/a'],
  ]);
});
