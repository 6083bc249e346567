/** The desk's own update, as every notice of the window sees it. */
import { useIsMutating, useMutation, useQuery } from '@tanstack/react-query';
import { isDesktopApp } from '@/common/desktop-app';
import { downloadPage } from '@/common/download-page';
import { useChargeInProgress } from '@/features/sales/cart/public/use-charge-runner';
import { useVisibleLines } from '@/features/sales/cart/public/visible-lines';
import type { ResultadoDeInstalacion } from '@main/bridge/types/system.types';

const INSTALL_KEY = ['desk-update-install'];
const INSTALL_FAILED = 'No se pudo iniciar la instalación';

async function install(params: { ventaEnCurso: boolean }): Promise<ResultadoDeInstalacion> {
  const answer = await window.api?.system.installUpdate(params);
  if (!answer?.success) throw new Error(answer?.error.message || INSTALL_FAILED);
  return answer.data;
}

let underWay: Promise<ResultadoDeInstalacion> | null = null;

/** A second press waits with the first: the program answers it at once, and the till would open again while all closes. */
const installOnce = (params: { ventaEnCurso: boolean }): Promise<ResultadoDeInstalacion> =>
  (underWay ??= install(params).finally(() => (underWay = null)));

/** Why the main process did not install; null when it does. */
function installRefusalText(answer: ResultadoDeInstalacion): string | null {
  if (answer.ok) return null;
  switch (answer.motivo) {
    case 'venta-en-curso':
      return 'Hay una venta en curso. Cóbrala o vacía el carrito para instalar la actualización.';
    case 'sin-elevador':
      return `Nubo Desk no puede instalarla por sí solo. Descarga la versión nueva desde ${downloadPage()?.site ?? 'su página de descarga'}.`;
    case 'sin-descarga':
      return 'La actualización ya no está lista. Nubo Desk la volverá a descargar.';
  }
}

export function useDeskUpdate() {
  const { data: estado = null } = useQuery({
    queryKey: ['desk-update-status'],
    queryFn: async () => {
      const answer = await window.api?.system.getUpdateStatus();
      return answer?.success ? answer.data : null;
    },
    enabled: isDesktopApp(),
    refetchInterval: ({ state }) => (state.data?.fase === 'no-disponible' ? false : 30_000),
    networkMode: 'always',
    retry: false,
  });
  const { mutateAsync } = useMutation({
    mutationKey: INSTALL_KEY,
    mutationFn: installOnce,
    networkMode: 'always',
    retry: false,
  });
  const hasLines = useVisibleLines().length > 0;
  // A charge empties the cart before the cashier has seen the change and the ticket has its folio.
  const isCharging = useChargeInProgress();
  return {
    estado,
    ventaEnCurso: hasLines || isCharging,
    /** Why it isn't installed; null when the program is about to close for it. */
    instalar: (params: { ventaEnCurso: boolean }): Promise<string | null> =>
      mutateAsync(params).then(installRefusalText, (error: Error) => error.message || INSTALL_FAILED),
    instalando: useIsMutating({ mutationKey: INSTALL_KEY }) > 0,
  };
}
