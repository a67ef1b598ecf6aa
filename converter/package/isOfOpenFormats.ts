/** Whether a file is from one of the office programs whose own format is the open one: these have habits in common. */
export const isOfOpenFormats = (program: string): boolean =>
  /Office\S*\//.test(program) && !program.startsWith('Microsoft');
