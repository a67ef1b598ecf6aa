/** What text processors of other languages call "heading" in the codes of fields. */
const heading = new RegExp(
  `^(?:${[
    ...['überschrift', 'titre', 'titolo', 'título', 'títol', 'titlu', 'kop', 'overskrift', 'rubrik', 'otsikko'],
    ...['nagłówek', 'nadpis', 'naslov', 'címsor', 'pealkiri', 'virsraksts', 'antraštė', 'başlık', 'επικεφαλίδα'],
    ...['заголовок', 'заглавие', 'наслов', 'כותרת', 'عنوان', '見出し', '标题', '標題', '제목'],
  ].join('|')}) ?([1-9])$`,
  'iu',
);

/** The name that a style for headings has in files of all languages; other names stay as they are. */
export const usualHeadingName = (name: string): string => name.normalize().replace(heading, 'heading $1');

const usual = /^heading ([1-9])$/i;

/** The level of a heading by the name of its style, from 0 on; -1 for other names. */
export const headingLevelOf = (name: string | null | undefined): number => Number(usual.exec(name ?? '')?.[1] ?? 0) - 1;
