/*
 * Feeds newsOf single messages and compares the whole event, name and arguments.
 */
import { expect, test } from 'vitest';
import { newsOf } from './serverNews.ts';

// Null stands for refusal: an address outside http, https and blob, a title of another type, an
// unknown type.
test.each([
  [{ type: 'print', url: 'https://host/file.pdf' }, ['kwe_onPrintUrl', 'https://host/file.pdf']],
  [{ type: 'print', url: 'javascript:alert(1)' }, null],
  [{ type: 'meta', title: 'Report.docx' }, ['kwe_onMeta', { title: 'Report.docx' }]],
  [{ type: 'meta', title: 5 }, null],
  [{ type: 'outdated' }, ['kwe_onDocumentUpdateVersion']],
  [{ type: 'participants' }, null],
  [null, null],
])('what a server says is told by an event: %j', (message, event) => {
  expect(newsOf(message)).toEqual(event);
});
