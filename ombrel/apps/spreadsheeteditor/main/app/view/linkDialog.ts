/*
 * Edits the link of the active cell, which leads either to an address or to a place in the
 * workbook. The kind decides which of the two fields is shown and which one is stored; the other
 * is stored empty.
 */
import type { LinkSettings } from '#pravik/cell/api/linksApi.ts';
import { completeAddress } from '../../../../common/main/lib/util/completeAddress.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { FormDialog } from '../../../../common/main/lib/view/FormDialog.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.LinkDialog', {
  textTitle: 'Link',
  textKind: 'Leads to',
  textAddress: 'Address',
  textPlace: 'Place in this workbook',
  textText: 'Text',
  textTip: 'Tip',
  errorAddress: 'Type an address such as www.example.com or name@example.com',
  errorPlace: 'Type cells such as Sheet1!A1, or a name of the workbook',
});

interface Values {
  readonly kind: 'address' | 'place';
  readonly address: string;
  readonly place: string;
  readonly text: string;
  readonly tip: string;
}

/** Asks where the active cell leads. */
export function showLinkDialog(api: Api): void {
  if (!api.canEdit()) return;
  const link = api.kwe_getHyperlink();
  // An address that the cell already has passes as it is, even if completeAddress would refuse or
  // alter it. An empty one doesn't count, so a new link still needs an address.
  const isUnchanged = (address: string): boolean => address !== '' && address === link.address;
  new FormDialog<Values>(
    t.textTitle,
    {
      kind: {
        label: t.textKind,
        value: link.place && !link.address ? 'place' : 'address',
        options: [
          ['address', t.textAddress],
          ['place', t.textPlace],
        ],
      },
      address: {
        label: t.textAddress,
        value: link.address,
        inputMode: 'url',
        isShown: ({ kind }) => kind === 'address',
        check: (text) => isUnchanged(text) || completeAddress(text) !== '' || t.errorAddress,
      },
      place: {
        label: t.textPlace,
        value: link.place,
        cells: { api },
        isShown: ({ kind }) => kind === 'place',
        check: (text) => api.kwe_isLinkPlace(text) || t.errorPlace,
      },
      text: { label: t.textText, value: link.text ?? '', isShown: () => link.text !== null },
      tip: { label: t.textTip, value: link.tip },
    },
    ({ kind, address, place, text, tip }, isChanged) => {
      if (!isChanged) return;
      // Trimmed before the comparison below, so spaces around the old address don't make it a new
      // one.
      const target = kind === 'place' ? place.trim() : address.trim();
      // An empty text falls back to the target: a link to Sheet1!A1 without a text gets
      // "Sheet1!A1". Where the link had null as its text, the field was hidden and null is passed
      // on.
      const settings: LinkSettings = {
        address: kind === 'place' ? '' : isUnchanged(target) ? target : completeAddress(target),
        place: kind === 'place' ? target : '',
        text: link.text === null ? null : text || target,
        tip,
      };
      api.kwe_setHyperlink(settings);
    },
  ).show();
}
