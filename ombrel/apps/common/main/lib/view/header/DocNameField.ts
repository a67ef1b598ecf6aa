import { isOfInputMethod } from '#pravik/common/view/input/keyboardElements.ts';
import { error } from '../../component/messageBoxes.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { Tooltip } from '../../core/Tooltip.ts';
import type { View } from '../../core/View.ts';
import { texts } from '../../util/Locale.ts';
import { cutExtension, forbiddenCharacters, isAllowedName } from './docCaption.ts';
import { headerTexts } from './modes.ts';

const renameTexts = texts('Common.Views.RenameDialog', {
  txtInvalidName: 'The file name cannot contain any of the following characters: ',
});

/** What the field asks of the title bar that it stands in. */
export interface NameOwner extends View {
  readonly documentCaption: string;
  readonly fileExtention: string;
  setDocumentCaption(value: string): string;
  showCryptedMark(isShown?: boolean): void;
}

/** The document's name, which can be changed where it stands. Its extension is out of reach meanwhile. */
export class DocNameField {
  /** The name is being changed, and shows without its extension. */
  withoutExt = false;
  /** The change has been taken or refused already. */
  private isSaveDocName = false;
  private context: CanvasRenderingContext2D | null | undefined;

  constructor(
    private readonly input: HTMLInputElement,
    private readonly owner: NameOwner,
  ) {}

  show(text: string): void {
    this.input.value = text;
    const width = this.getTextWidth(text);
    if (width >= 0) this.input.style.width = `${width + 18}px`;
  }

  focus(): void {
    this.input.focus();
  }

  setCanRename(canRename: boolean): void {
    const { input } = this;
    const change = canRename ? 'addEventListener' : 'removeEventListener';
    input[change]('keydown', this.onKeyDown as EventListener);
    input[change]('focus', this.onFocus);
    input[change]('blur', this.onBlur);
    input[change]('paste', this.onPaste);
    input.disabled = !canRename;
    input.setAttribute('data-can-copy', String(canRename));
    if (canRename) new Tooltip(input, { title: headerTexts.txtRename, placement: 'cursor' });
    else Tooltip.of(input)?.destroy();
  }

  private readonly onFocus = (): void => {
    this.isSaveDocName = false;
    this.withoutExt = true;
    this.owner.showCryptedMark(false);
    this.show(cutExtension(this.owner.documentCaption));
    this.input.select();
  };

  private readonly onBlur = (): void => {
    if (!this.isSaveDocName) this.onDocNameChanged();
    this.owner.showCryptedMark();
    this.input.setSelectionRange(0, 0);
    if (this.isSaveDocName) return;
    this.finish();
  };

  private finish(): void {
    this.withoutExt = false;
    this.owner.setDocumentCaption(this.owner.documentCaption);
  }

  private readonly onPaste = (): void => {
    setTimeout(() => this.show(cutExtension(this.input.value)));
  };

  private readonly onKeyDown = (event: KeyboardEvent): void => {
    event.stopPropagation();
    const key = isOfInputMethod(event) ? '' : event.key;
    if (key === 'Enter') {
      // The document has the focus before the key would type its line break.
      event.preventDefault();
      this.onDocNameChanged(true);
      if (!this.withoutExt || !this.isSaveDocName) this.input.blur();
    } else if (key === 'Escape') {
      this.isSaveDocName = true;
      this.finish();
      this.input.blur();
      NotificationCenter.trigger('edit:complete', this.owner);
    } else {
      requestAnimationFrame(() => this.show(this.input.value));
    }
  };

  onDocNameChanged(editcomplete = false): void {
    const name = this.input.value.trim();
    if (!name || name === cutExtension(this.owner.documentCaption)) {
      if (editcomplete) NotificationCenter.trigger('edit:complete', this.owner);
      return;
    }
    this.isSaveDocName = true;
    if (!isAllowedName(name)) {
      setTimeout(() => this.refuse());
      return;
    }
    if (!this.withoutExt) return;
    this.owner.fireEvent('rename', [name]);
    this.withoutExt = false;
    this.owner.setDocumentCaption(name + this.owner.fileExtention);
    if (editcomplete) NotificationCenter.trigger('edit:complete', this.owner);
  }

  private refuse(): void {
    error({
      msg: renameTexts.txtInvalidName + forbiddenCharacters,
      // Behind the window's own end, and before anybody can type: a later focus would begin the change anew.
      callback: () => queueMicrotask(() => this.input.focus()),
    });
  }

  /** The width of a text in the field's font, in pixels; -1 when it can't be measured. */
  getTextWidth(text: string): number {
    this.context ??= document.createElement('canvas').getContext('2d');
    if (!this.context) return -1;
    const { fontSize, fontFamily, fontWeight } = getComputedStyle(this.input);
    this.context.font = `${fontWeight} ${fontSize} ${fontFamily}`;
    const { width, actualBoundingBoxLeft: left, actualBoundingBoxRight: right } = this.context.measureText(text);
    if (left !== undefined && right !== undefined) return Math.ceil(Math.abs(left) + Math.abs(right)) + 1;
    return width ? Math.ceil(width) + 2 : 0;
  }
}
