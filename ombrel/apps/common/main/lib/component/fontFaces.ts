import { pageFamilyOf } from '#pravik/common/fonts/selection/pageFonts.ts';

/** Draws a name in the font's own letters; for those that the font lacks, the interface's font stands in. */
export const familyOf = (name: string): string => `${pageFamilyOf(name)}, var(--font-family)`;
