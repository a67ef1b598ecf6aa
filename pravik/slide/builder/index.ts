import '../../word/builder/text.ts';
import './drawings.ts';
import './slides.ts';
import './tables.ts';
import { SlidesApi } from './api.ts';

/** The object `Api` of a script that works on the open presentation. */
export const makeApi = (): SlidesApi => new SlidesApi();
