import { useState } from 'react';

/** A form's values, which start again from the stored ones whenever those change. */
export function useFollowingState<Values extends object>(stored: Values) {
  const base = JSON.stringify(stored);
  const [state, setState] = useState({ base, values: stored });
  if (state.base !== base) setState({ base, values: stored });
  const change = (changes: Partial<Values>) => setState({ base, values: { ...state.values, ...changes } });
  return [state.values, change] as const;
}
