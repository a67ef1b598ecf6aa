import type { HeaderPicture } from '#pravik/cell/pages/CLegacyDrawingHF.ts';
import {
  type HeaderFont,
  type HeaderNames,
  type HeaderSide,
  headerFontOf,
  headerPartsOf,
  headerSides,
  joinHeader,
  shownHeader,
  storedHeader,
  withHeaderFont,
} from '#pravik/cell/pages/headerParts.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { type Fields, FormDialog, type TextForm, type TextPiece } from '../../../../common/main/lib/view/FormDialog.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.HeaderDialog', {
  textTitle: 'Header and footer',
  textHint: 'Names in brackets stand for what each page has.',
  textFirst: 'The first page has others',
  textEven: 'Even pages have others',
  textPages: 'Pages',
  textScale: 'As large or small as the cells',
  textAlign: 'Within the margins of the cells',
  textReady: 'Ready-made',
  textNone: 'None',
  odd: 'All others',
  even: 'Even pages',
  first: 'The first page',
  HeaderL: 'Header, left',
  HeaderC: 'Header, middle',
  HeaderR: 'Header, right',
  FooterL: 'Footer, left',
  FooterC: 'Footer, middle',
  FooterR: 'Footer, right',
  namePage: 'page',
  namePages: 'pages',
  nameDate: 'date',
  nameTime: 'time',
  nameFile: 'file',
  nameSheet: 'sheet',
  namePicture: 'picture',
  piecePage: 'Page {0}',
  pieceOf: 'Page {0} of {1}',
  textBold: 'Bold',
  textItalic: 'Italic',
  textUnderlined: 'Underlined',
  textSize: 'Size',
  textFont: 'Font',
});

const kinds = ['odd', 'even', 'first'] as const;
const places = ['Header', 'Footer'] as const;
type Kind = (typeof kinds)[number];
type Part = `${Kind}${(typeof places)[number]}${HeaderSide}`;
type Values = Record<Part, string> & {
  readonly kind: Kind;
  readonly differentFirst: boolean;
  readonly differentOddEven: boolean;
  readonly scaleWithDoc: boolean;
  readonly alignWithMargins: boolean;
};

/** Headers that are often wanted: the left part, the middle and the right one. */
const readyMade = (names: HeaderNames): string[][] => {
  const name = (letter: keyof HeaderNames): string => `[${names[letter]}]`;
  const page = t.piecePage.replace('{0}', name('P'));
  return [
    ['', '', ''],
    ['', page, ''],
    ['', t.pieceOf.replace('{0}', name('P')).replace('{1}', name('N')), ''],
    ['', name('A'), ''],
    ['', name('F'), ''],
    [name('F'), '', page],
    [name('A'), name('D'), page],
    [name('D'), '', page],
  ];
};

/** How the sheet knows the picture of a part: "oddHeaderL" is "LH", "firstFooterC" is "CFFIRST". */
const sectionOf = (field: string): string => {
  const [, kind, place, side] = /^([a-z]+)(Header|Footer)([LCR])$/.exec(field)!;
  return `${side}${place![0]}${kind === 'odd' ? '' : kind!.toUpperCase()}`;
};

const fontSizes = [8, 9, 10, 11, 12, 14, 16, 18, 20, 24, 28, 36];
/** The font of a part, as its field shows it. Sizes would not fit there. */
const lookOf = (part: string): string => {
  const { name, isBold, isItalic, isUnderlined } = headerFontOf(part);
  return [
    name && `font-family:"${name.replace(/["\\;]/g, '')}"`,
    isBold && 'font-weight:bold',
    isItalic && 'font-style:italic',
    isUnderlined && 'text-decoration:underline',
  ]
    .filter(Boolean)
    .join(';');
};

/** Asks what stands above and below the cells on paper. */
export function showHeaderDialog(api: Api): void {
  if (!api.canEdit()) return;
  const now = api.kwe_getPageOptions();
  const names: HeaderNames = {
    ...{ P: t.namePage, N: t.namePages, D: t.nameDate, T: t.nameTime, F: t.nameFile, A: t.nameSheet, G: t.namePicture },
  };
  const pictures: Record<string, HeaderPicture> = {};
  const pieces: TextPiece[] = Object.entries(names).map(([letter, name]) => ({
    caption: name,
    write: ({ insert, field }) => {
      if (letter !== 'G') insert(`[${name}]`);
      else
        api.kwe_pickHeaderPicture((picture) => {
          pictures[sectionOf(field)] = picture;
          insert(`[${name}]`);
        });
    },
  }));
  const ready = readyMade(names).map((texts) => ({
    caption: texts.filter(Boolean).join(', ') || t.textNone,
    write: ({ field, set }: TextForm) => {
      for (const [place, side] of headerSides.entries()) set(field.slice(0, -1) + side, texts[place]!);
    },
  }));
  const sources = Object.fromEntries(
    kinds.flatMap((kind) =>
      places.flatMap((place) => {
        const parts = headerPartsOf(now[`${kind}${place}`]);
        return headerSides.map((side) => [`${kind}${place}${side}`, parts[side]]);
      }),
    ),
  ) as Record<Part, string>;
  const before = { ...sources };
  /** Changes the font of the part that somebody is at. */
  const inFont =
    (change: (font: HeaderFont) => Partial<HeaderFont>) =>
    ({ field, show }: TextForm): void => {
      const part = field as Part;
      sources[part] = withHeaderFont(sources[part], change(headerFontOf(sources[part])));
      show(lookOf(sources[part]));
    };
  const fonts: TextPiece[] = [
    { caption: t.textBold, write: inFont(({ isBold }) => ({ isBold: !isBold })) },
    { caption: t.textItalic, write: inFont(({ isItalic }) => ({ isItalic: !isItalic })) },
    { caption: t.textUnderlined, write: inFont(({ isUnderlined }) => ({ isUnderlined: !isUnderlined })) },
    {
      caption: t.textSize,
      menu: fontSizes.map((size) => ({ caption: String(size), write: inFont(() => ({ size })) })),
    },
    {
      caption: t.textFont,
      menu: api.kwe_getFontNames().map((name) => ({ caption: name, write: inFont(() => ({ name })) })),
    },
  ];
  const isKnown = (kind: Kind, { differentFirst, differentOddEven }: Values): boolean =>
    kind === 'odd' || (kind === 'first' ? differentFirst : differentOddEven);
  const parts = Object.fromEntries(
    kinds.flatMap((kind) =>
      places.flatMap((place) =>
        headerSides.map((side) => [
          `${kind}${place}${side}`,
          {
            label: t[`${place}${side}`],
            value: shownHeader(sources[`${kind}${place}${side}`], names),
            look: lookOf(sources[`${kind}${place}${side}`]),
            isShown: (values: Values) => values.kind === kind && isKnown(kind, values),
          },
        ]),
      ),
    ),
  ) as Record<Part, Fields<Values>[Part]>;
  new FormDialog<Values>(
    t.textTitle,
    {
      differentFirst: { label: t.textFirst, value: now.differentFirst },
      differentOddEven: { label: t.textEven, value: now.differentOddEven },
      kind: {
        label: t.textPages,
        value: 'odd',
        options: kinds.map((kind) => [kind, t[kind]] as const),
        isShown: ({ differentFirst, differentOddEven }) => differentFirst || differentOddEven,
      },
      ...parts,
      scaleWithDoc: { label: t.textScale, value: now.scaleWithDoc },
      alignWithMargins: { label: t.textAlign, value: now.alignWithMargins },
    },
    (values) => {
      const changed = kinds.flatMap((kind) =>
        places.map((place) => {
          const part = (side: HeaderSide): string =>
            storedHeader(values[`${kind}${place}${side}`], names, sources[`${kind}${place}${side}`]);
          const isSame = headerSides.every((side) => part(side) === before[`${kind}${place}${side}`]);
          const text = isSame ? now[`${kind}${place}`] : joinHeader({ L: part('L'), C: part('C'), R: part('R') });
          return [`${kind}${place}`, text] as const;
        }),
      );
      const { differentFirst, differentOddEven, scaleWithDoc, alignWithMargins } = values;
      const flags = { differentFirst, differentOddEven, scaleWithDoc, alignWithMargins };
      api.kwe_setPageOptions({ ...Object.fromEntries(changed), ...flags }, pictures);
    },
    t.textHint,
    [{ caption: t.textReady, menu: ready }, ...pieces, ...fonts],
  ).show();
}
