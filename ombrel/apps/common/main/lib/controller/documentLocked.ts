/*
 * Warns that a file is locked and keeps editing disabled until the person chooses to edit; then
 * the caller's function and the engine's local restrictions are both released.
 */
import { warning } from '../component/messageBoxes.ts';
import { runningApplication } from '../core/Application.ts';
import { Common } from '../core/namespaces.ts';
import { translation } from '../util/translation.ts';
import { c_oKweLocalRestrictionType, type RestrictedEngine } from './Desktop.ts';

declare module '../core/namespaces.ts' {
  interface CommonUtils {
    warningDocumentIsLocked: typeof warningDocumentIsLocked;
  }
}

/** Says that another program has the file, and offers to edit a copy. `disablefunc` stops editing, and lets it go on. */
export function warningDocumentIsLocked({ disablefunc }: { disablefunc?: (disabled: boolean) => void } = {}): void {
  disablefunc?.(true);
  warning({
    msg: translation.warnFileLocked,
    buttons: [
      { value: 'view', caption: translation.warnFileLockedBtnView },
      { value: 'edit', caption: translation.warnFileLockedBtnEdit },
    ],
    primary: 'view',
    callback: (result) => {
      // Any other answer leaves editing disabled, as `disablefunc` set it before the box appeared.
      if (result !== 'edit') return;
      disablefunc?.(false);
      const main = runningApplication()?.controllers['Main'] as { api?: RestrictedEngine | null } | undefined;
      main?.api?.kwe_setLocalRestrictions(c_oKweLocalRestrictionType.None);
    },
  });
}

// Importing this module is what puts the function on `Common.Utils`; the declaration above only
// gives it a type there.
Common.Utils.warningDocumentIsLocked = warningDocumentIsLocked;
