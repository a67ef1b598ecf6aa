import { BaseView, type ControlOptions } from '../BaseView.ts';

export interface FieldOptions extends ControlOptions {
  disabled?: boolean;
}

/** A control that takes a value, or none while it is disabled. It can be that before it is drawn. */
export abstract class Field<O extends FieldOptions = FieldOptions> extends BaseView<O> {
  disabled: boolean;
  rendered = false;
  cmpEl!: HTMLElement;

  constructor(options: O = {} as O) {
    super(options);
    this.disabled = Boolean(options.disabled);
  }

  isDisabled(): boolean {
    return this.disabled;
  }

  setDisabled(disabled: boolean): void {
    this.disabled = Boolean(disabled);
    if (!this.rendered) return;
    this.cmpEl.classList.toggle('disabled', this.disabled);
    this.showDisabled();
  }

  /** Passes it on to the parts of the control. */
  protected abstract showDisabled(): void;
}
