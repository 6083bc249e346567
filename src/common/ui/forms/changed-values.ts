type ChangedValues<Values, Required> = {
  [Field in keyof Values]?:
    | Values[Field]
    | (string extends Values[Field] ? (Field extends Required ? never : null) : never);
};

/**
 * What the user changed of a record, so that nothing saved at another desk meanwhile is taken back. An emptied text is
 * null, which clears its column. `_required` tells the types which texts the form's schema never leaves empty.
 */
export const changedValues = <Values extends object, Required extends keyof Values = never>(
  values: Values,
  before: Values,
  ..._required: Required[]
): ChangedValues<Values, Required> =>
  Object.fromEntries(
    Object.entries(values)
      .filter(([field, value]) => JSON.stringify(value) !== JSON.stringify(before[field as keyof Values]))
      .map(([field, value]) => [field, value === '' ? null : value]),
  ) as ChangedValues<Values, Required>;
