/*
 * Opens a form for a signature line and adds the menu action that reaches it. The same form serves
 * a new line and the selected one; what the engine says about the selection decides which.
 */
import type { SignatureRequest } from '#pravik/common/shapes/objects/CSignatureLine.ts';
import type { FrameApi } from '../../core/engine.ts';
import { texts } from '../../util/Locale.ts';
import { drawingActions } from '../drawing/drawingMenu.ts';
import { FormDialog } from '../FormDialog.ts';

const t = texts('Common.Views.SignatureLine', {
  textTitle: 'Line for a signature',
  textSigner: 'Who is to sign',
  textPosition: 'Title',
  textEmail: 'Email',
  textInstructions: 'What the person reads before signing',
  textDefault: 'Please read the document before you sign it.',
  textDate: 'Show the date of the signature',
  textSettings: 'Settings of the signature line…',
});

/** Asks for whom a new line for a signature is, or for whom the selected one is from now on. */
export function askForSignature(api: FrameApi): void {
  // Read once, before the form opens: null means that the answer adds a line, otherwise it changes
  // the selected one. A line without instructions shows an empty field, since the default text is
  // for new lines only.
  const line = api.kwe_getSignatureLine();
  new FormDialog<Required<SignatureRequest>>(
    t.textTitle,
    {
      signer: { label: t.textSigner, value: line?.signer ?? '' },
      signer2: { label: t.textPosition, value: line?.signer2 ?? '' },
      email: { label: t.textEmail, value: line?.email ?? '' },
      instructions: { label: t.textInstructions, value: line ? (line.instructions ?? '') : t.textDefault },
      showDate: { label: t.textDate, value: line?.showDate ?? true },
    },
    (request) => void (line ? api.kwe_changeSignatureLine(request) : api.kwe_addSignatureLine(request)),
  ).show();
}

drawingActions.add({
  caption: () => t.textSettings,
  icon: 'btn-signature',
  // The action is offered only while a signature line is selected, so from there the form begins
  // with that line's values.
  isOffered: (api) => api.kwe_getSignatureLine() !== null,
  run: askForSignature,
});
