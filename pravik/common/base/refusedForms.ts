/** What a host hears of the forms that do not take what it gives them. */
export const refusedForms = (keys: readonly string[]): Error =>
  new Error(`These forms do not take their values: ${keys.join(', ')}`);
