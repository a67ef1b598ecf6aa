import '#pravik/pdf/builder/index.ts';

export { describeClasses } from '#pravik/common/scripts/describeClasses.ts';
