import { Dictionaries } from '#pravik/common/language/Dictionaries.ts';
import { isRoomy } from './device.ts';
import { ROOT } from './state.ts';

/** To read one takes longer than to check a document. Elsewhere they end with the editor that asked for them. */
export const dictionaries = isRoomy ? new Dictionaries(ROOT) : undefined;
