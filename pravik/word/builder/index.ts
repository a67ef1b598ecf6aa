import './bookmarks.ts';
import './controls.ts';
import './document.ts';
import './forms.ts';
import './paragraph.ts';
import './table.ts';
import './text.ts';
import { Api } from './api.ts';

/** The object `Api` of a script that works on the open text document. */
export const makeApi = (): Api => new Api();
