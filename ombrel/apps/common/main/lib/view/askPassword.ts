import { error } from '../component/messageBoxes.ts';
import { FormDialog } from './FormDialog.ts';

interface PasswordTexts {
  readonly title: string;
  readonly label: string;
  readonly wrong: string;
}

/** Asks for a password, until it is right or nobody wants to go on. */
export function askPassword(texts: PasswordTexts, open: (password: string) => Promise<boolean>): void {
  new FormDialog<{ password: string }>(
    texts.title,
    { password: { label: texts.label, value: '', isSecret: true } },
    async ({ password }) => {
      if (!(await open(password))) error({ msg: texts.wrong, callback: () => askPassword(texts, open) });
    },
  ).show();
}
