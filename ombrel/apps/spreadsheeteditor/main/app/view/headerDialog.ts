import {
  type HeaderNames,
  type HeaderSide,
  headerPartsOf,
  headerSides,
  joinHeader,
  shownHeader,
  storedHeader,
} from '#pravik/cell/pages/headerParts.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import type { Api } from '../engine.ts';
import { type Fields, FormDialog } from './FormDialog.ts';

const t = texts('SSE.Views.HeaderDialog', {
  textTitle: 'Header and footer',
  textHint: 'Names in brackets stand for what each page has: {0}',
  textFirst: 'The first page has others',
  textEven: 'Even pages have others',
  textPages: 'Pages',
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
});

const kinds = ['odd', 'even', 'first'] as const;
const places = ['Header', 'Footer'] as const;
type Kind = (typeof kinds)[number];
type Part = `${Kind}${(typeof places)[number]}${HeaderSide}`;
type Values = Record<Part, string> & {
  readonly kind: Kind;
  readonly differentFirst: boolean;
  readonly differentOddEven: boolean;
};

/** Asks what stands above and below the cells on paper. */
export function showHeaderDialog(api: Api): void {
  if (!api.canEdit()) return;
  const now = api.kwe_getPageOptions();
  const names: HeaderNames = {
    ...{ P: t.namePage, N: t.namePages, D: t.nameDate, T: t.nameTime, F: t.nameFile, A: t.nameSheet },
  };
  const all = Object.values(names).map((name) => `[${name}]`);
  const sources = Object.fromEntries(
    kinds.flatMap((kind) =>
      places.flatMap((place) => {
        const parts = headerPartsOf(now[`${kind}${place}`]);
        return headerSides.map((side) => [`${kind}${place}${side}`, parts[side]]);
      }),
    ),
  ) as Record<Part, string>;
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
    },
    (values) => {
      const changed = kinds.flatMap((kind) =>
        places.map((place) => {
          const part = (side: HeaderSide): string =>
            storedHeader(values[`${kind}${place}${side}`], names, sources[`${kind}${place}${side}`]);
          const isSame = headerSides.every((side) => part(side) === sources[`${kind}${place}${side}`]);
          const text = isSame ? now[`${kind}${place}`] : joinHeader({ L: part('L'), C: part('C'), R: part('R') });
          return [`${kind}${place}`, text] as const;
        }),
      );
      const { differentFirst, differentOddEven } = values;
      api.kwe_setPageOptions({ ...Object.fromEntries(changed), differentFirst, differentOddEven });
    },
    t.textHint.replace('{0}', all.join(' ')),
  ).show();
}
