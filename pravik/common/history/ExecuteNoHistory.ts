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

/** Within work that leaves no trace, does something that leaves one: a list or a comment of the document itself. */
export function ExecuteWithHistory<Result>(work: () => Result): Result {
  const history = History;
  const table = g_oTableId;
  const { m_bTurnOff } = table;
  let depth = 0;
  for (; !history.Is_On(); depth++) history.TurnOn();
  table.m_bTurnOff = false;
  try {
    return work();
  } finally {
    for (; depth > 0; depth--) history.TurnOff();
    table.m_bTurnOff = m_bTurnOff;
  }
}
