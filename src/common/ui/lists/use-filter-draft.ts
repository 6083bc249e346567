/** Criteria being edited apart from those that filter the list, with a live count of what they would find. */
import { useEffect, useRef, useState } from 'react';
import { useLatestRef } from '../hooks/use-latest-ref';

const PREVIEW_DELAY_MS = 250;

export function useBorradorDeFiltros<Criteria extends object, Pruned>(
  value: Criteria,
  podar: (criteria: Criteria) => Pruned,
  onPreviewChange: (criteria: Pruned) => void,
  onCerrar?: () => void,
) {
  const [abierto, setAbierto] = useState(false);
  const [borrador, setBorrador] = useState(value);
  const preview = useLatestRef(onPreviewChange);
  // Compared as text, so a new object with equal content asks for no new count. What `podar`
  // returns must therefore survive JSON.
  const pruned = JSON.stringify(podar(borrador));
  // What was last counted; null means that nothing was since opening, and then the count doesn't
  // wait.
  const shown = useRef<string | null>(null);

  useEffect(() => {
    if (!abierto) {
      shown.current = null;
      return;
    }
    if (shown.current === pruned) return;
    const wait = shown.current === null ? 0 : PREVIEW_DELAY_MS;
    const timer = setTimeout(() => {
      shown.current = pruned;
      preview.current(JSON.parse(pruned) as Pruned);
    }, wait);
    // Every further change, and closing, cancels a count that is still waiting.
    return () => clearTimeout(timer);
  }, [abierto, pruned, preview]);

  const cerrar = () => {
    setAbierto(false);
    onCerrar?.();
  };
  return {
    abierto,
    borrador,
    setBorrador,
    // Builds on the latest draft, so several patches before one render add up.
    parchear: (patch: Partial<Criteria>) => setBorrador((before) => ({ ...before, ...patch })),
    abrir: () => {
      setBorrador(value);
      setAbierto(true);
    },
    descartar: () => {
      setBorrador(value);
      cerrar();
    },
    cerrar,
  };
}
