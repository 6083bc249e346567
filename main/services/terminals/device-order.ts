/** The order in which terminals are listed, and in which one is chosen when several would do. */

/** By code unit, not by locale, so that every computer agrees. */
export const byDeviceName = (a: { name: string }, b: { name: string }): number =>
  Number(a.name > b.name) - Number(a.name < b.name);
