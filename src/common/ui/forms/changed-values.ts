/**
 * What the user changed of a record, so that nothing saved at another desk meanwhile is taken back. An emptied text is
 * null, which clears its column; the schema must refuse it where the column needs a value.
 */
export const changedValues = <Values extends object>(values: Values, before: Values): Partial<Values> =>
  Object.fromEntries(
    Object.entries(values)
      .filter(([field, value]) => JSON.stringify(value) !== JSON.stringify(before[field as keyof Values]))
      .map(([field, value]) => [field, value === '' ? null : value]),
  ) as Partial<Values>;
