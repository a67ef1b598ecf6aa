import type { ContentControl } from '../controls/ContentControl.ts';
import { nameOfType } from './formTypes.ts';

/** Makes keys that no form of the document has. */
export class FormKeys {
  constructor(private readonly forms: () => readonly ContentControl[]) {}

  /** A name with the first number that is free. */
  private first(name: string, taken: ReadonlySet<string | undefined>): string {
    for (let number = 1; ; number++) if (!taken.has(`${name}${number}`)) return `${name}${number}`;
  }

  /** A key for each of several forms, in one walk. */
  *newKeys(wanted: Iterable<ContentControl>): Generator<readonly [ContentControl, string]> {
    const taken = new Set<string | undefined>();
    for (const form of this.forms()) taken.add(form.GetFormKey()).add(form.GetRadioButtonGroupKey());
    const last = new Map<string, number>();
    for (const form of wanted) {
      const name = form.IsRadioButton() ? 'group' : nameOfType(form.GetSpecificType());
      let number = last.get(name) ?? 0;
      do number++;
      while (taken.has(`${name}${number}`));
      last.set(name, number);
      yield [form, `${name}${number}`];
    }
  }

  GetNewKey(form: ContentControl): string {
    const [first] = this.newKeys([form]);
    return first![1];
  }
  GenerateKey(form: ContentControl): string {
    return this.GetNewKey(form);
  }
  /** What a radio button stands for within its group. */
  GetNewChoice(group: readonly ContentControl[]): string {
    return this.first('choice', new Set(group.map((button) => button.GetFormKey())));
  }
}
