// Declares the records of all editors, and tells the code of their tables.
import '#pravik/common/index.ts';
import '#pravik/word/index.ts';
import '#pravik/slide/index.ts';
import '#pravik/cell/index.ts';
import '#pravik/cell/api/index.ts';

export { tableTexts } from '#pravik/common/base/records/plainCode.ts';
