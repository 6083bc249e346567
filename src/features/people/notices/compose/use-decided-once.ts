import { useState } from 'react';

/** The first value that isn't undefined. Live reads may change their answer later; the decision stays. */
export function useDecidedOnce<T>(value: T | undefined): T | undefined {
  const [decided, setDecided] = useState(value);
  if (decided === undefined && value !== undefined) setDecided(value);
  return decided === undefined ? value : decided;
}
