/** Always holds the value of the last render, for callbacks that outlive the render they were made in. */
import { useInsertionEffect, useRef } from 'react';

export function useLatestRef<T>(value: T) {
  const latest = useRef(value);
  useInsertionEffect(() => {
    latest.current = value;
  });
  return latest;
}
