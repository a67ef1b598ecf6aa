/*
 * Edits the headers and footers of a sheet in six fields: left, middle and right, above and below.
 * There can be three sets of texts, for the first page, even pages and all others, but the fields
 * show one set at a time. The texts of the other sets wait in #sources, and #take and #fill move
 * them between there and the fields. The toolbar and the menus act on the part that was reached
 * last. The sheet's options change when the dialog is confirmed, through #keep.
 */
import type { HeaderPicture } from '#pravik/cell/pages/CLegacyDrawingHF.ts';
import { type HeaderSide, headerPartsOf, headerSides, joinHeader } from '#pravik/cell/pages/headerParts.ts';
import { type HeaderLook, readHeaderRuns, usualHeaderSize } from '#pravik/cell/pages/headerRuns.ts';
import { Button } from '../../../../common/main/lib/component/Button.ts';
import { ButtonColored } from '../../../../common/main/lib/component/ButtonColored.ts';
import { CheckBox } from '../../../../common/main/lib/component/fields/CheckBox.ts';
import { ComboBox } from '../../../../common/main/lib/component/fields/ComboBox.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { Window } from '../../../../common/main/lib/component/Window.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { type PaletteColor, ThemeColor } from '../../../../common/main/lib/util/ThemeColor.ts';
import { type Api, themeColorsOf } from '../engine.ts';
import { HeaderText } from './HeaderText.ts';

const t = texts('SSE.Views.HeaderDialog', {
  textTitle: 'Header and footer',
  textFirst: 'The first page has others',
  textEven: 'Even pages have others',
  textPages: 'Pages',
  textScale: 'As large or small as the cells',
  textAlign: 'Within the margins of the cells',
  textReady: 'Ready-made',
  textInsert: 'Insert',
  textNone: 'None',
  odd: 'All others',
  even: 'Even pages',
  first: 'The first page',
  textHeader: 'Header',
  textFooter: 'Footer',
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
  nameFolder: 'folder',
  nameSheet: 'sheet',
  namePicture: 'picture',
  piecePage: 'Page {0}',
  pieceOf: 'Page {0} of {1}',
  textBold: 'Bold',
  textItalic: 'Italic',
  textUnderlined: 'Underlined',
  textStruck: 'Struck through',
  textAbove: 'Small, above the line',
  textBelow: 'Small, below the line',
  textColor: 'Color of the letters',
  textSize: 'Size',
  textFont: 'Font',
  textUsualFont: 'As in cells',
});

/**
 * These words are also parts of keys: "first" and "Footer" make "firstFooter", the name of an
 * option of the page. Their order is the order in the drop-down list.
 */
const kinds = ['odd', 'even', 'first'] as const;
const places = ['Header', 'Footer'] as const;
type Kind = (typeof kinds)[number];
type Place = (typeof places)[number];
/**
 * Pairs such as ["Header", "L"]; joined, they give the key of a field, "HeaderL".
 */
const parts = places.flatMap((place) => headerSides.map((side) => [place, side] as const));

/** What the codes of headers stand for, as people read it. Nobody can add the folder, but files have it. */
const fieldNames = () => ({
  ...{ P: t.namePage, N: t.namePages, D: t.nameDate, T: t.nameTime, F: t.nameFile, A: t.nameSheet, G: t.namePicture },
  Z: t.nameFolder,
});

/** Headers that are often wanted: the left part, the middle and the right one. */
const readyMade = (): readonly (readonly [string, string, string])[] => {
  // The number is put in as the code &P, so the English text becomes "Page &P".
  const page = t.piecePage.replace('{0}', '&P');
  // Each row follows the order of headerSides, because the menu assigns it by index. The first row
  // empties the three parts.
  return [
    ['', '', ''],
    ['', page, ''],
    ['', t.pieceOf.replace('{0}', '&P').replace('{1}', '&N'), ''],
    ['', '&A', ''],
    ['', '&F', ''],
    ['&F', '', page],
    ['&A', '&D', page],
    ['&D', '', page],
  ];
};
/**
 * Writes codes as names in brackets, for captions of the menu: "Page &P" reads "Page [page]".
 */
function readable(part: string): string {
  const names: Record<string, string> = fieldNames();
  return readHeaderRuns(part)
    .map(({ text, code }) => (code ? `[${names[code]}]` : text))
    .join('');
}

/** How the sheet knows the picture of a part: "LH" on most pages, "CFFIRST" on the first. */
const sectionOf = (kind: Kind, place: Place, side: HeaderSide): string =>
  `${side}${place[0]}${kind === 'odd' ? '' : kind.toUpperCase()}`;

const fontSizes = [8, 9, 10, 11, 12, 14, 16, 18, 20, 24, 28, 36];

/** Switches of the look, with the icon and the name of each. */
const switches = (): [icon: string, name: string, change: (look: HeaderLook) => Partial<HeaderLook>][] => [
  ['btn-bold', t.textBold, ({ isBold }) => ({ isBold: !isBold })],
  ['btn-italic', t.textItalic, ({ isItalic }) => ({ isItalic: !isItalic })],
  ['btn-underline', t.textUnderlined, ({ underline }) => ({ underline: underline ? 0 : 1 })],
  ['btn-strikeout', t.textStruck, ({ isStruck }) => ({ isStruck: !isStruck })],
  ['btn-superscript', t.textAbove, ({ shift }) => ({ shift: shift === 1 ? 0 : 1 })],
  ['btn-subscript', t.textBelow, ({ shift }) => ({ shift: shift === -1 ? 0 : -1 })],
];
/**
 * Must keep the order of switches(), because #showLook matches states and buttons by index. The
 * last two share one number, so at most one of them is pressed.
 */
const isOn = (look: HeaderLook): boolean[] => [
  look.isBold,
  look.isItalic,
  look.underline > 0,
  look.isStruck,
  look.shift === 1,
  look.shift === -1,
];

/** What stands above and below the cells on paper. */
class HeaderDialog extends Window {
  readonly #api: Api;
  /**
   * Texts of every kind, by keys such as "evenHeader" and then by side. For the kind on show they
   * can be behind the fields until #take runs.
   */
  readonly #sources: Record<`${Kind}${Place}`, Record<HeaderSide, string>>;
  /**
   * Pictures picked while the dialog is open, by the names that sectionOf gives. They reach the
   * sheet together with the texts in #keep.
   */
  readonly #pictures: Record<string, HeaderPicture> = {};
  readonly #fields = new Map<string, HeaderText>();
  readonly #checks: Record<'differentFirst' | 'differentOddEven' | 'scaleWithDoc' | 'alignWithMargins', CheckBox>;
  readonly #kinds: ComboBox;
  readonly #switches: Button[];
  readonly #font: ComboBox;
  readonly #size: ComboBox;
  /**
   * The kind whose texts are in the fields now. #take writes to this kind, so it may change only
   * after a #take.
   */
  #kind: Kind = 'odd';
  /** Where somebody was last. */
  #place: readonly [Place, HeaderSide] = ['Header', 'L'];

  constructor(api: Api) {
    const now = api.kwe_getPageOptions();
    super({
      title: t.textTitle,
      width: 700,
      buttons: ['ok', 'cancel'],
      tpl: html`<div class="header-dialog">
        <div class="header-choices"><div class="differentFirst"></div><div class="differentOddEven"></div><div class="kinds"></div></div>
        <div class="header-look" role="toolbar"></div>
        ${places.map(
          (place) =>
            html`<div class="header-caption">${t[`text${place}`]}</div><div class="header-parts">${headerSides.map(
              (side) => html`<div class="header-part ${place}${side}" data-side="${side}"></div>`,
            )}</div>`,
        )}
        <div class="header-choices"><div class="scaleWithDoc"></div><div class="alignWithMargins"></div></div>
      </div>`,
      handler: (result) => {
        // Any other result leaves the options of the page as they were.
        if (result === 'ok') this.#keep();
        return false;
      },
    });
    this.#api = api;
    // The controls below are put into elements of the template, so it has to be rendered before
    // getChild can find them.
    this.render();
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
    this.#sources = Object.fromEntries(
      kinds.flatMap((kind) => places.map((place) => [`${kind}${place}`, headerPartsOf(now[`${kind}${place}`])])),
    ) as Record<`${Kind}${Place}`, Record<HeaderSide, string>>;
    // The name is at once the class of the element and the key of the option. Here checkValues
    // gives only a type: the getter itself would fail, as #checks isn't set yet.
    const check = (name: keyof typeof this.checkValues, labelText: string): CheckBox =>
      new CheckBox({ el: this.getChild(`.${name}`), labelText, value: now[name] });
    this.#checks = {
      differentFirst: check('differentFirst', t.textFirst),
      differentOddEven: check('differentOddEven', t.textEven),
      scaleWithDoc: check('scaleWithDoc', t.textScale),
      alignWithMargins: check('alignWithMargins', t.textAlign),
    };
    this.#kinds = new ComboBox({ el: this.getChild('.kinds'), editable: false, ariaLabel: t.textPages, data: [] });
    this.#kinds.on('selected', (_combo: ComboBox, { value }: { value: Kind }) => this.#turnTo(value));
    // The other two boxes don't decide which kinds of pages there are.
    for (const name of ['differentFirst', 'differentOddEven'] as const)
      this.#checks[name].on('change', () => this.#showKinds());
    for (const [place, side] of parts) {
      const text = new HeaderText({
        el: this.getChild(`.${place}${side}`)!,
        label: t[`${place}${side}`],
        names: fieldNames(),
        colorOf: (code) => api.kwe_getHeaderColor(code),
        // Remembers the part, so that the toolbar and the menus know where to act once somebody
        // has left the field for them.
        onReach: () => {
          this.#place = [place, side];
          this.#showLook();
        },
      });
      this.#fields.set(place + side, text);
    }
    const tools = this.getChild('.header-look')!;
    // Each of these steps appends to the same toolbar, so their order is the order on the screen.
    this.#addMenus(tools);
    this.#font = this.#choice(tools, 'header-font', t.textFont, api.kwe_getFontNames(), (name) => ({ name }));
    this.#size = this.#choice(tools, 'header-size', t.textSize, fontSizes, (size) => ({ size }));
    this.#switches = switches().map(([icon, hint, change]) => {
      const button = new Button({
        parentEl: tools,
        cls: 'btn-toolbar',
        iconCls: `toolbar__icon ${icon}`,
        hint,
        ariaLabel: hint,
      });
      // The look is read at the click, not when the button is made, so the switch turns over the
      // state of the part reached last.
      button.on('click', () => this.#changeLook(change(this.#text.look)));
      return button;
    });
    this.#addColors(tools);
    // Comes before #fill without harm: the kind is still "odd", which is in the list whatever the
    // boxes say, so #turnTo isn't called here. Its #take would write the fields, not filled yet,
    // over the sources.
    this.#showKinds();
    this.#fill();
  }

  get checkValues(): Record<'differentFirst' | 'differentOddEven' | 'scaleWithDoc' | 'alignWithMargins', boolean> {
    const { differentFirst, differentOddEven, scaleWithDoc, alignWithMargins } = this.#checks;
    return {
      differentFirst: differentFirst.isChecked(),
      differentOddEven: differentOddEven.isChecked(),
      scaleWithDoc: scaleWithDoc.isChecked(),
      alignWithMargins: alignWithMargins.isChecked(),
    };
  }

  get #text(): HeaderText {
    return this.#fields.get(this.#place.join(''))!;
  }

  /**
   * Shows the look again afterwards, because one change can alter two buttons: raising lowered
   * text sets shift from -1 to 1.
   */
  #changeLook(change: Partial<HeaderLook>): void {
    this.#text.changeLook(change);
    this.#showLook();
  }

  #showLook(): void {
    const { look } = this.#text;
    for (const [index, isPressed] of isOn(look).entries()) this.#switches[index]!.toggle(isPressed, true);
    // An empty name means the font of the cells, so the box shows that text instead of nothing. A
    // missing size is shown as the usual one in the same way.
    this.#font.setValue(look.name, look.name || t.textUsualFont);
    this.#size.setValue(look.size ?? usualHeaderSize, String(look.size ?? usualHeaderSize));
  }

  #addMenus(tools: HTMLElement): void {
    const add = (caption: string, items: { caption: string; value: () => void }[]): void => {
      const menu = new Menu({ items });
      new Button({ parentEl: tools, cls: 'btn-text-default', caption, menu });
      // Items carry a function as their value, so one listener serves both menus.
      menu.on('item:click', (_menu: Menu, { value }: MenuItem) => (value as () => void)());
    };
    add(
      t.textReady,
      readyMade().map((ready) => ({
        caption: ready.filter(Boolean).map(readable).join(', ') || t.textNone,
        value: () => {
          const [place] = this.#place;
          // Replaces the three parts of the header or of the footer, whichever was reached last;
          // an empty string clears its part. The other place and the other kinds keep their texts.
          for (const [index, side] of headerSides.entries()) this.#fields.get(place + side)!.source = ready[index]!;
        },
      })),
    );
    add(
      t.textInsert,
      Object.entries(fieldNames()).flatMap(([code, caption]) =>
        code === 'Z'
          ? []
          : { caption, value: () => (code === 'G' ? this.#pickPicture() : this.#text.insert({ text: '', code })) },
      ),
    );
  }

  #pickPicture(): void {
    // The section and the field are read before the picker opens, so the picture goes to the part
    // that was active then, even if #place has changed when the callback comes.
    const section = sectionOf(this.#kind, ...this.#place);
    const text = this.#text;
    this.#api.kwe_pickHeaderPicture((picture) => {
      // A second pick for the same section takes the place of the first.
      this.#pictures[section] = picture;
      // A part has one picture.
      if (!readHeaderRuns(text.source).some(({ code }) => code === 'G')) text.insert({ text: '', code: 'G' });
    });
  }

  #choice<Value extends string | number>(
    tools: HTMLElement,
    name: string,
    ariaLabel: string,
    values: readonly Value[],
    changeOf: (value: Value) => Partial<HeaderLook>,
  ): ComboBox {
    const el = document.createElement('span');
    el.className = name;
    tools.append(el);
    const data = values.map((value) => ({ value, displayValue: String(value) }));
    const combo = new ComboBox({ el, editable: false, ariaLabel, data });
    // Turns the bare value into a change of the look, so that choosing 12 in the list of sizes
    // gives { size: 12 }.
    combo.on('selected', (_combo: ComboBox, { value }: { value: Value }) => this.#changeLook(changeOf(value)));
    return combo;
  }

  #addColors(parentEl: HTMLElement): void {
    const color = new ButtonColored({
      parentEl,
      cls: 'btn-toolbar',
      iconCls: 'toolbar__icon btn-fontcolor',
      menu: true,
      auto: true,
      hint: t.textColor,
      ariaLabel: t.textColor,
    });
    color.updateColors(themeColorsOf(this.#api));
    // A chosen color is turned into RGB and then into the code that headers use. The automatic
    // color is an empty code, which takes the color off.
    color.on({
      'color:select': (_button: ButtonColored, chosen: PaletteColor) =>
        this.#changeLook({ color: this.#api.kwe_getHeaderColorCode(ThemeColor.getRgbColor(chosen)) }),
      'auto:select': () => this.#changeLook({ color: '' }),
    });
  }

  // Pages that have others

  #showKinds(): void {
    const { differentFirst, differentOddEven } = this.checkValues;
    // With only the box for the first page ticked, this gives "odd" and "first". "odd" stays in
    // any case, so the list can't be empty.
    const shown = kinds.filter((kind) => kind === 'odd' || (kind === 'first' ? differentFirst : differentOddEven));
    this.#kinds.setData(shown.map((kind) => ({ value: kind, displayValue: t[kind] })));
    // With a single kind there is nothing to choose.
    this.getChild('.kinds')!.hidden = shown.length === 1;
    // The kind on show was just switched off. #turnTo stores its texts first, so they come back if
    // the box is ticked again.
    if (!shown.includes(this.#kind)) this.#turnTo('odd');
    this.#kinds.setValue(this.#kind);
  }

  #turnTo(kind: Kind): void {
    // Must run while #kind is still the old one. After the assignment, the texts of the old kind
    // would be stored under the new one.
    this.#take();
    this.#kind = kind;
    this.#fill();
  }

  #fill(): void {
    // Overwrites the six fields, so edits that #take hasn't stored are lost.
    for (const [place, side] of parts)
      this.#fields.get(place + side)!.source = this.#sources[`${this.#kind}${place}`][side];
    this.#showLook();
  }

  #take(): void {
    for (const [place, side] of parts)
      this.#sources[`${this.#kind}${place}`][side] = this.#fields.get(place + side)!.source;
  }

  #keep(): void {
    // The last edits are still only in the fields.
    this.#take();
    const before = this.#api.kwe_getPageOptions();
    const changed = kinds.flatMap((kind) =>
      places.map((place) => {
        // Compares part by part with what the sheet has now. If the three sides are equal, the old
        // string goes back untouched, since joinHeader may write the same parts in another way.
        const [name, now] = [`${kind}${place}` as const, this.#sources[`${kind}${place}`]];
        const old = headerPartsOf(before[name]);
        return [name, headerSides.every((side) => old[side] === now[side]) ? before[name] : joinHeader(now)];
      }),
    );
    // Texts of kinds whose box isn't ticked are handed over too; the boxes go along as options of
    // their own.
    this.#api.kwe_setPageOptions({ ...Object.fromEntries(changed), ...this.checkValues }, this.#pictures);
  }
}

/** Asks what stands above and below the cells on paper. */
export function showHeaderDialog(api: Api): void {
  // Without the right to edit, nothing opens.
  if (api.canEdit()) new HeaderDialog(api).show();
}
