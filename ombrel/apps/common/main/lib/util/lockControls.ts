/** What takes part in locking. `keepState` holds the causes that keep the control disabled now. */
export interface Lockable {
  options?: { lock?: readonly string[] };
  keepState?: string[];
  setDisabled?(disabled: boolean): void;
  isDisabled?(): boolean;
}

export interface LockOptions {
  /** The controls to treat, in place of the default ones. */
  array?: readonly (Lockable | null | undefined)[];
  /** Treats the default controls too. */
  merge?: boolean;
  /** Causes that every treated control forgets first. */
  clear?: readonly string[];
}

/** Sets or lifts causes on controls. A control is disabled as long as one of the causes that it obeys holds. */
export function lockControls(
  causes: string | readonly string[],
  lock: boolean,
  { array, merge, clear = [] }: LockOptions = {},
  defControls: readonly (Lockable | null | undefined)[] = [],
): void {
  const controls = array ? (merge ? new Set([...defControls, ...array]) : array) : defControls;
  const named = typeof causes === 'string' ? [causes] : causes;
  for (const control of controls) {
    if (!control?.setDisabled) continue;
    const obeyed = named.filter((cause) => control.options?.lock?.includes(cause));
    const kept = (control.keepState ?? []).filter((cause) => !clear.includes(cause) && !obeyed.includes(cause));
    control.keepState = lock ? [...kept, ...obeyed] : kept;
    const disabled = control.keepState.length > 0;
    if (disabled !== Boolean(control.isDisabled?.())) control.setDisabled(disabled);
  }
}
