import './text.ts';
import { Api } from './frame.ts';

/** The object `Api` of a script that works on the open text document. */
export const makeApi = (): Api => new Api();
