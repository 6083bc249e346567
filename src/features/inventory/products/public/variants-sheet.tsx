/** A product with variants as a whole: what they share once, and one row for each. Place it in a product sheet's dialog. */
import { useQueryClient } from '@tanstack/react-query';
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { readScreenAgain } from '@/common/query-keys';
import { Button } from '@/common/ui/controls/button';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { DialogTitle } from '@/common/ui/overlays/dialog';
import {
  filaNueva,
  hojaDesdeGrupo,
  VALORES_INICIALES,
  type ValoresDeLaHoja,
  type VarianteParaFicha,
} from '../variants/sheet/sheet-values';
import { VariantsForm } from '../variants/sheet/variants-form';
import { useCostosDelGrupo, useGrupoDeVariantes, variantGroupQueryKeys } from './variant-groups';

export type { VarianteParaFicha } from '../variants/sheet/sheet-values';

interface NombreYCategoria {
  name: string;
  category: string;
}

interface SharedProps {
  onClose: () => void;
}

interface CreateProps extends SharedProps {
  mode: 'create';
  /** What was typed before the user asked for variants. */
  inicial?: NombreYCategoria;
  /** The user wants a product without variants after all. */
  onSinVariantes: (typed: NombreYCategoria) => void;
}

interface EditProps extends SharedProps {
  mode: 'edit';
  grupoId: string;
  /** The product whose row is shown first. */
  enfoque?: string | null;
  onAbrirFicha?: ((product: VarianteParaFicha) => void) | undefined;
}

export const HojaDeVariantes = (props: CreateProps | EditProps) =>
  props.mode === 'create' ? <NewProduct {...props} /> : <StoredProduct {...props} />;

function NewProduct({ inicial, onSinVariantes, onClose }: CreateProps) {
  const [initial] = useState((): ValoresDeLaHoja => ({
    compartidos: { ...VALORES_INICIALES, ...inicial },
    price: '',
    skuBase: '',
    variantes: [filaNueva(), filaNueva()],
  }));
  return <VariantsForm initial={initial} onSinVariantes={onSinVariantes} onClose={onClose} />;
}

const NO_COSTS = new Map<string, null>();

function StoredProduct({ grupoId, enfoque, onAbrirFicha, onClose }: EditProps) {
  const { grupo, variantes, listo, error, refetch } = useGrupoDeVariantes(grupoId);
  const costs = useCostosDelGrupo(grupoId);
  // The cache may still hold what an earlier opening showed.
  const cache = useQueryClient();
  const [isFresh, setFresh] = useState(false);
  useEffect(() => {
    void readScreenAgain(cache, variantGroupQueryKeys.GROUPS).then(() => setFresh(true));
  }, [cache]);
  // Filled once: what other desks change meanwhile must not replace what is being typed.
  const [initial, setInitial] = useState<ValoresDeLaHoja | null>(null);
  if (!initial && isFresh && listo && grupo && costs) setInitial(hojaDesdeGrupo(grupo, variantes, costs));
  /** The group goes through this sheet, which then closes by itself. */
  const [isDeleting, setDeleting] = useState(false);
  const stored = useMemo(() => new Map(variantes.map((variant) => [variant.id, variant])), [variantes]);

  if (isFresh && listo && !grupo && !isDeleting)
    return (
      <Standby>
        <p>Este producto con variantes ya no existe.</p>
        <Button variant="neutral" onClick={onClose}>
          Cerrar
        </Button>
      </Standby>
    );
  if (initial)
    return (
      <VariantsForm
        initial={initial}
        group={{ id: grupoId, stored, costs: costs ?? NO_COSTS, record: grupo, onDeleting: () => setDeleting(true) }}
        focusedId={enfoque}
        onOpenVariant={onAbrirFicha}
        onClose={onClose}
      />
    );
  return (
    <Standby>
      {error ? (
        <FailedNotice title="No se pudo leer este producto" message={error.message} retry={() => void refetch()} />
      ) : (
        <SkeletonLines className="w-80" />
      )}
    </Standby>
  );
}

const Standby = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-1 flex-col items-center justify-center gap-4 p-6 text-center">
    <DialogTitle className="sr-only">Editar producto con variantes</DialogTitle>
    {children}
  </div>
);
