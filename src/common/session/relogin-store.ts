/** Whether the dialog that asks for the password again is open, and who asked for it. */
import { create } from 'zustand';

interface ReloginState {
  abierto: boolean;
  /** Opened because the server refused the session, not by the user. */
  forzado: boolean;
  /** The access token with which the user put off a forced dialog: it doesn't open by itself again for that one. */
  descartadoCon: string | null;
  abrir: () => void;
  pedir: (token: string | null) => void;
  descartar: (token: string | null) => void;
  cerrarTrasEntrar: () => void;
}

export const createReloginStore = () =>
  create<ReloginState>()((set, get) => ({
    abierto: false,
    forzado: false,
    descartadoCon: null,
    abrir: () => set({ abierto: true, forzado: false }),
    pedir: (token) => {
      if (token !== get().descartadoCon) set({ abierto: true, forzado: true });
    },
    descartar: (token) =>
      set(({ forzado, descartadoCon }) => ({
        abierto: false,
        forzado: false,
        descartadoCon: forzado ? token : descartadoCon,
      })),
    cerrarTrasEntrar: () => set({ abierto: false, forzado: false, descartadoCon: null }),
  }));

export type ReloginStore = ReturnType<typeof createReloginStore>;
