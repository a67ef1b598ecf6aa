import { g_oTableId, History } from '../base/globals.ts';

/**
 * Runs work that leaves no trace: no change is recorded and no object registered. Previews, defaults, measuring and
 * copies are built so. Calls nest, and everything comes back on when the work fails.
 */
export function ExecuteNoHistory<Self, Args extends unknown[], Result>(
  work: (this: Self, ...args: Args) => Result,
  self: Self,
  args: Args,
  leaveTableIdOn = false,
): Result {
  const history = History;
  const table = g_oTableId;
  const turnsTableOff = !leaveTableIdOn && !table.m_bTurnOff;
  history.TurnOff();
  if (turnsTableOff) table.m_bTurnOff = true;
  try {
    return work.apply(self, args);
  } finally {
    history.TurnOn();
    if (turnsTableOff) table.m_bTurnOff = false;
  }
}
