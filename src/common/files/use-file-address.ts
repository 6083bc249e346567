/** Shows a picked file that is not stored yet. */
import { useMemo, useSyncExternalStore } from 'react';

function createAddressStore(file: File | null | undefined) {
  let address: string | null = null;
  return {
    read: () => address,
    subscribe(onChange: () => void) {
      if (!file) return () => {};
      address = URL.createObjectURL(file);
      onChange();
      return () => {
        URL.revokeObjectURL(address!);
        address = null;
      };
    },
  };
}

/** An address under which the window shows a picked file. It is released with the component, or for the next file. */
export function useUrlDeArchivo(file: File | null | undefined): string | null {
  const { subscribe, read } = useMemo(() => createAddressStore(file), [file]);
  return useSyncExternalStore(subscribe, read);
}
