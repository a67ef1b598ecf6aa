export interface ShortcutKeys {
  keyCode: number;
  /** The command key of a Mac. */
  command?: boolean;
  ctrl?: boolean;
  alt?: boolean;
  shift?: boolean;
}

/** A shortcut as settings keep it. */
export interface ShortcutJson {
  type: number;
  keyCode: number;
  command: boolean;
  ctrl: boolean;
  alt: boolean;
  shift: boolean;
  hidden: boolean;
}

/** One family of browsers has codes of its own for ";", "=" and "-". */
const commonCodes: Readonly<Record<number, number>> = { 59: 186, 61: 187, 173: 189 };

/** One combination of keys for one action. */
export class CKweShortcut {
  keyCode = 0;
  command = false;
  ctrl = false;
  alt = false;
  shift = false;
  /** The person took it away from the action. */
  hidden = false;

  constructor(
    /** The action's number. */
    public type = 0,
    keys?: ShortcutKeys,
    /** No other action can get the combination. */
    public locked = false,
  ) {
    if (keys) this.kwe_SetKeys(keys);
  }

  kwe_SetKeys({ keyCode, command = false, ctrl = false, alt = false, shift = false }: ShortcutKeys): void {
    Object.assign(this, { keyCode, command, ctrl, alt, shift });
  }

  kwe_GetType = (): number => this.type;
  kwe_GetKeyCode = (): number => this.keyCode;
  kwe_IsCommand = (): boolean => this.command;
  kwe_IsCtrl = (): boolean => this.ctrl;
  kwe_IsAlt = (): boolean => this.alt;
  kwe_IsShift = (): boolean => this.shift;
  kwe_IsLocked = (): boolean => this.locked;
  kwe_IsHidden = (): boolean => this.hidden;

  kwe_SetIsHidden(hidden: boolean): void {
    this.hidden = hidden;
  }

  /** Tells the combination from all others, whatever its action. */
  kwe_GetShortcutIndex(): number {
    const { keyCode } = this;
    const modifiers = [this.command, this.ctrl, this.alt, this.shift];
    return modifiers.reduce((index, isPressed) => index * 2 + Number(isPressed), commonCodes[keyCode] ?? keyCode);
  }

  kwe_ToJson(): ShortcutJson {
    const { type, keyCode, command, ctrl, alt, shift, hidden } = this;
    return { type, keyCode, command, ctrl, alt, shift, hidden };
  }

  kwe_FromJson({ type, keyCode, command, ctrl, alt, shift, hidden }: ShortcutJson): void {
    Object.assign(this, { type, keyCode, command, ctrl, alt, shift, hidden });
  }
}
