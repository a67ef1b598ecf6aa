/*
 * Two dialogs for comments on cells, and the function that opens the first. CommentDialog shows
 * what has been said at the active cell and writes to the engine only on OK, except for deleting,
 * which happens at once. CommentsDialog lists the comments of the workbook and leads to the chosen
 * one. Both trigger edit:complete when they close.
 */
import { CheckBox } from '../../../../common/main/lib/component/CheckBox.ts';
import { Window } from '../../../../common/main/lib/component/Window.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.CommentDialog', {
  textTitle: 'Comment',
  textNew: 'Say something about the cell',
  textAnswer: 'Answer',
  textSolved: 'Settled',
  textDelete: 'Delete',
  textChange: 'Change',
  textAll: 'All comments',
  textNone: 'Nobody has commented on a cell.',
});

/** Shows what is said of the active cell, and takes more. */
export class CommentDialog extends Window {
  /** Which of the things said is changed; a new one is added without. */
  #changed: number | null = null;

  /**
   * The template uses the parameter api, because this can't be used until super has returned.
   */
  constructor(private readonly api: Api) {
    const comment = api.kwe_getComment();
    const label = comment ? t.textAnswer : t.textNew;
    super({
      title: t.textTitle,
      width: 340,
      buttons: ['ok', 'cancel'],
      tpl: html`<div class="cell-comment">
        <div class="said scroller">${comment?.said.map(
          ({ author, text, time }, place) =>
            html`<p><b>${author}</b> <small>${time?.toLocaleString() ?? ''}</small> <button type="button" data-place="${place}" title="${t.textChange}" aria-label="${t.textChange}">✎</button><br>${text}</p>`,
        )}</div>
        <textarea rows="3" aria-label="${label}" placeholder="${label}"></textarea>
        <div class="solved"></div>
        ${comment && html`<button type="button" class="btn-link" data-action="delete">${t.textDelete}</button>`}
      </div>`,
      handler: (result) => {
        if (result === 'ok') this.#finish(comment !== null, comment?.isSolved ?? false);
      },
    });
    this.render();
    if (comment) {
      const solved = new CheckBox({ el: this.getChild('.solved'), labelText: t.textSolved, value: comment.isSolved });
      solved.on('change', () => (this.#isSolved = solved.isChecked()));
      // Starts from the stored state, so that OK without a press on the box counts as no change.
      this.#isSolved = comment.isSolved;
    }
    this.getChild('.cell-comment')!.addEventListener('click', ({ target }) => {
      const { place, action } = (target as HTMLElement).dataset;
      if (action === 'delete') {
        this.close();
        api.kwe_removeComment();
      }
      // Leaves presses on the text or on the delete button; only the pencils carry a place.
      if (place === undefined) return;
      // From now on OK changes this remark instead of adding one. Another pencil moves the choice
      // and replaces what is in the field.
      this.#changed = Number(place);
      this.#field.value = comment!.said[this.#changed]!.text;
      this.#field.focus();
    });
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }

  /**
   * Field values are set right after super returns, before the rest of the constructor, so this
   * does not undo the value assigned there.
   */
  #isSolved = false;

  get #field(): HTMLTextAreaElement {
    return this.getChild<HTMLTextAreaElement>('textarea')!;
  }

  /**
   * Blank text adds nothing and leaves a chosen remark as it was. The settled state is sent only
   * for an existing comment and only if it differs. With the pencil at place 1, new text and the
   * box newly ticked, the calls are kwe_changeComment(1, text) and then kwe_solveComment(true).
   */
  #finish(isKnown: boolean, wasSolved: boolean): void {
    const text = this.#field.value.trim();
    if (text && this.#changed !== null) this.api.kwe_changeComment(this.#changed, text);
    else if (text) this.api.kwe_addComment(text);
    if (isKnown && this.#isSolved !== wasSolved) this.api.kwe_solveComment(this.#isSolved);
  }
}

export function showCommentDialog(api: Api): void {
  if (!api.canEdit()) return;
  const dialog = new CommentDialog(api).show();
  // On touch screens, focus would bring up the keyboard over the dialog.
  if (!matchMedia('(pointer: coarse)').matches) dialog.getChild('textarea')?.focus();
}

/** Lists the comments of the workbook. A press leads to one. */
export class CommentsDialog extends Window {
  constructor(api: Api) {
    // The links carry indexes into this very array. Each comment needs at least one remark, as the
    // first one is shown for it.
    const list = api.kwe_getComments();
    super({
      title: t.textAll,
      width: 380,
      buttons: ['close'],
      tpl: html`<div class="cell-comment"><div class="said scroller">${
        list.length
          ? list.map(
              ({ place, said, isSolved }, index) =>
                html`<p class="${isSolved && 'solved-comment'}"><a href="#" data-index="${index}">${place}</a> <b>${said[0]!.author}</b><br>${said[0]!.text}</p>`,
            )
          : html`<p>${t.textNone}</p>`
      }</div></div>`,
    });
    this.render();
    this.getChild('.said')!.addEventListener('click', (event) => {
      const { index } = (event.target as HTMLElement).dataset;
      if (index === undefined) return;
      // Keeps the link's “#” from changing the page's address.
      event.preventDefault();
      this.close();
      api.kwe_showComment(list[Number(index)]!);
    });
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }
}
