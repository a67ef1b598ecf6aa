import { c_oKweUrlType, getUrlType, prepareUrl, runsCode } from '#pravik/common/base/urlTypes.ts';
import { warning } from '../component/messageBoxes.ts';
import { texts } from './Locale.ts';
import { strings } from './strings.ts';

const t = texts('Common.Utils.Links', {
  txtWarnUrl: 'The link may do harm to this device and its data.\nDo you want to open it?\n{0}',
});

const warningMs = 1;

/** Opens the address of a link in a page of its own; other addresses than those of pages and mail after a question only. */
export function openLink(url: string): void {
  if (!url || runsCode(url)) return;
  const type = getUrlType(url);
  const open = (): unknown => window.open(prepareUrl(url, type), '_blank', 'noopener');
  if (type !== c_oKweUrlType.Invalid) {
    open();
    return;
  }
  setTimeout(() => {
    warning({
      maxwidth: 500,
      msg: strings.format(t.txtWarnUrl, url),
      buttons: ['no', 'yes'],
      primary: 'no',
      callback: (result) => {
        if (result === 'yes') open();
      },
    });
  }, warningMs);
}
