/*
 * Builds a panel with two tables: one for who provides the editor, one for who publishes it. Both
 * get their rows from renderRow, which gives null for a blank value, so a missing detail leaves no
 * empty row. Details of the provider may come before the panel is drawn: setLicInfo then just
 * keeps them in licData, and render hands them back to it once the tables exist. show draws the
 * panel if that hasn't been done, so callers need not call render first.
 */
import { BaseView } from '../component/BaseView.ts';
import type { FileMode, FilePanel } from '../controller/frameParts.ts';
import { element, html, type Markup } from '../core/markup.ts';
import { Common } from '../core/namespaces.ts';
import { Scroller } from '../core/Scroller.ts';
import { InternalSettings } from '../util/InternalSettings.ts';
import { texts } from '../util/Locale.ts';

declare module '../core/namespaces.ts' {
  interface CommonViews {
    About: typeof About;
  }
}

const t = texts('Common.Views.About', {
  txtAbout: 'About the editor',
  txtLicensee: 'Provided by',
  txtLicensor: 'Publisher',
  txtAddress: 'Address:',
  txtMail: 'E-mail:',
  txtTel: 'Phone:',
});

/** The organisation that runs the editor, as the page around it says. */
export interface Licensee {
  readonly name?: string;
  readonly address?: string;
  readonly mail?: string;
  readonly www?: string;
  readonly phone?: string;
  readonly info?: string;
  /** The address of a picture. */
  readonly logo?: string;
}

type RowType = 'heading' | 'email' | 'link' | 'phone' | 'attribution' | 'text';

const scheme = /^https?:\/\//i;
/** Only pages of the web are led to. */
const webAddress = (value: string): string => (scheme.test(value) ? value : `https://${value}`);

/**
 * Kinds that are missing here get an empty class.
 */
const looks: Partial<Record<RowType, string>> = { heading: 'about-heading', attribution: 'about-heading' };

/** A row of a table of three columns; a value of blanks has none. */
export function renderRow(type: RowType, label: string, value: string | null | undefined): Markup | null {
  const text = value?.trim();
  if (!text) return null;
  // Each template is built whatever the type, and one is picked below. The kind "text" has no
  // entry and falls back to its label and value.
  const contents: Partial<Record<RowType, Markup>> = {
    heading: html`${text}`,
    attribution: html`${text}`,
    email: html`${label} <a href="mailto:${text}">${text}</a>`,
    link: html`<a href="${webAddress(text)}" target="_blank" rel="noopener">${text.replace(scheme, '').replace(/\/$/, '')}</a>`,
    phone: html`${label} <span dir="ltr">${text}</span>`,
  };
  return html`<tr><td colspan="3" class="${looks[type] ?? ''}">${contents[type] ?? html`${label} ${text}`}</td></tr>`;
}

/** Who runs the editor, and who publishes it. */
export class About extends BaseView implements FilePanel {
  rendered = false;
  /** What was told before there was a place for it. */
  licData: Licensee | null = null;
  scroller: Scroller | null = null;

  constructor(private readonly editorName: string) {
    super({ alias: 'About' });
    this.setElement(element(html`<section></section>`));
  }

  render(): this {
    if (this.rendered) return this;
    // This has to be set before setLicInfo is called below, which returns early as long as it is
    // false.
    this.rendered = true;
    const publisher = {
      publishername: '',
      publisheraddr: '',
      publisherurl: InternalSettings.get<string>('url-project-page') ?? '',
      supportemail: '',
      phonenum: '',
      attribution: '',
    };
    // The nulls are dropped first, so that the length tells whether any row is left; without one
    // the heading is left out too.
    const licensor = [
      renderRow('text', '', publisher.publishername),
      renderRow('text', t.txtAddress, publisher.publisheraddr),
      renderRow('email', t.txtMail, publisher.supportemail),
      renderRow('phone', t.txtTel, publisher.phonenum),
      renderRow('link', '', publisher.publisherurl),
      renderRow('attribution', '', publisher.attribution),
    ].filter((row) => row !== null);
    // This replaces all that the section holds. The tables that setLicInfo looks for exist from
    // here on.
    this.el.innerHTML = html`<h2>${t.txtAbout}</h2><p class="about-name">${this.editorName}</p>
      <table id="id-about-licensee-info" hidden></table>
      <table id="id-about-licensor-info">${licensor.length > 0 && html`${renderRow('heading', '', t.txtLicensor)}${licensor}`}</table>`.text;
    this.el.classList.add('about-dlg');
    // Details that came too early are shown now.
    if (this.licData) this.setLicInfo(this.licData);
    this.scroller ??= new Scroller({ el: this.el });
    return this;
  }

  override show(): this {
    // From the second time on this returns at once, so the panel isn't built anew at each showing.
    this.render();
    super.show();
    this.scroller?.update();
    return this;
  }

  setMode({ customization }: FileMode): void {
    // A mode without a licensee leaves the details from before as they are.
    if (customization?.licensee) this.setLicInfo(customization.licensee);
  }

  setLicInfo(data: Licensee): void {
    // Kept in any case: before the first render this is all that happens, and render picks it up
    // from here.
    this.licData = data;
    if (!this.rendered) return;
    const { name, address, mail, www, phone, info, logo } = data;
    const own = (id: string, row: Markup | null): Markup | null =>
      row && html`<tbody id="id-about-company-${id}">${row}</tbody>`;
    // The order here is the order in the table. The filter at the end drops a missing logo as well
    // as the nulls of blank values.
    const rows = [
      logo && html`<tbody id="id-about-company-logo"><tr><td colspan="3"><img src="${logo}" alt=""></td></tr></tbody>`,
      own('name', renderRow('heading', '', name)),
      own('address', renderRow('text', t.txtAddress, address)),
      own('mail', renderRow('email', t.txtMail, mail)),
      own('url', renderRow('link', '', www)),
      own('tel', renderRow('phone', t.txtTel, phone)),
      own('lic', renderRow('text', '', info)),
    ].filter(Boolean);
    const table = this.find('#id-about-licensee-info')!;
    // The whole table is written again, so a second call leaves nothing of the first.
    table.innerHTML = html`<caption>${t.txtLicensee}</caption>${rows}`.text;
    // Without rows the caption would stand alone, so the table is hidden; a later call with
    // details shows it again.
    table.hidden = rows.length === 0;
  }
}

Common.Views.About = About;
