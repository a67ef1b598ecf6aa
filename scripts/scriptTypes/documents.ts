import '#pravik/word/builder/index.ts';

export { describeClasses } from '#pravik/common/scripts/describeClasses.ts';
