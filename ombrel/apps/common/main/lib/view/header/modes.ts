/*
 * Holds the words of the title bar and chooses from them how a mode looks on its button.
 * `documentModeLook` and `pdfModeLook` turn the type of a mode into an icon, a caption and a hint.
 * Both fall back to the look of viewing, so a type they don't know still gets a complete look.
 */
import { texts } from '../../util/Locale.ts';

export const headerTexts = texts('Common.Views.Header', {
  textEdit: 'Editing',
  textComment: 'Commenting',
  textView: 'Viewing',
  textReview: 'Reviewing',
  textViewForm: 'Filling in',
  tipEdit: 'Edit the current file',
  tipComment: 'Add comments and marks to the current file',
  tipView: 'Only read the current file',
  tipDocEdit: 'Changes apply at once',
  tipReview: 'Changes are suggestions that can be accepted or rejected',
  tipDocViewForm: 'Change nothing but the fields of the form',
  tipDocComment: 'Others let you comment on the document, but not change it',
  tipDocView: 'Only read the document',
  textAddFavorite: 'Mark as favorite',
  textRemoveFavorite: 'Remove from favorites',
  txtRename: 'Rename',
  textDocumentName: 'Document name',
  textReadOnly: 'Read only',
  textCustomizeQuickAccess: 'Customize quick access',
  tipSave: 'Save',
  tipSaveCoauth: 'Save, and see the changes of the others',
  tipPrint: 'Print',
  tipPrintQuick: 'Print at once',
  tipUndo: 'Undo',
  tipRedo: 'Redo',
  tipStartOver: 'Start the slide show',
  tipUsers: 'People who edit the document',
  tipShare: 'Share',
  tipSearch: 'Find',
  textFile: 'File',
  textStartFill: 'Start filling',
});

/** How a mode shows on its button. */
export interface ModeLook {
  icon: string;
  caption: string;
  hint: string;
}

/**
 * One of the names that `headerIcons` defines. Viewing and filling in share it, so only caption
 * and hint tell them apart.
 */
const viewIcon = 'btn-sheet-view';

export function documentModeLook(type: string): ModeLook {
  const t = headerTexts;
  switch (type) {
    case 'edit':
      return { icon: 'btn-edit', caption: t.textEdit, hint: t.tipDocEdit };
    case 'review':
      return { icon: 'btn-ic-review', caption: t.textReview, hint: t.tipReview };
    case 'view-form':
      return { icon: viewIcon, caption: t.textViewForm, hint: t.tipDocViewForm };
    // Also takes types that only the other function knows: 'comment' shows as Viewing here, but as
    // Commenting in `pdfModeLook`.
    default:
      return { icon: viewIcon, caption: t.textView, hint: t.tipDocView };
  }
}

export function pdfModeLook(type: string): ModeLook {
  const t = headerTexts;
  if (type === 'edit') return { icon: 'btn-edit', caption: t.textEdit, hint: t.tipEdit };
  if (type === 'comment') return { icon: 'btn-menu-comments', caption: t.textComment, hint: t.tipComment };
  // 'review' and 'view-form' end here too, since PDF files have only three looks.
  return { icon: viewIcon, caption: t.textView, hint: t.tipView };
}
