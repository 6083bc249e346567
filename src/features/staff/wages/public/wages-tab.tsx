/** Reception's tab for wages that are paid in cash from the open drawer, also offline. */
import { Wallet } from 'lucide-react';
import { useMemo } from 'react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { Card, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { EmptyNotice, FailedNotice } from '@/common/ui/feedback/data-view';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { Table, TableBody, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { type EfectivoDelCajon, useEfectivoDelCajon } from '@/features/sales/drawer/public/drawer-sufficiency';
import { PaidInShiftCard, ShiftCard } from '../drawer-of-shift';
import { PayWageDialog } from '../pay-wage-dialog';
import { WagePayableRow } from '../wage-payable-row';
import { useCashPayableEmployees, useWageFigures } from '../wage-reads';

/**
 * Used both for the rows' pay action and for the guard around the dialog, so that the two cannot
 * ask for different permissions.
 */
const PAYING = { access: 'reception.payroll_payout', accion: 'pagarSueldoDesdeCaja' } as const;

interface PayableListProps {
  cajon: EfectivoDelCajon;
  /**
   * Passes only the id; the dialog looks the employee up again in the current list, so it can
   * notice when that person is no longer payable.
   */
  onPay: (employeeId: string) => void;
}

/**
 * Reads the employees first and their figures second. Only the list itself decides between error,
 * loading, empty and table; the figures fill in the rows later.
 */
function PayableList({ cajon, onPay }: PayableListProps) {
  const { data: employees, error, refetch, isFetching } = useCashPayableEmployees();
  // Also of those who are paid up: a correction of theirs may be on its last call. A year's wage is left to the owner.
  const computed = useMemo(
    () => (employees ?? []).filter(({ periodo }) => periodo.estado !== 'revisar_en_nomina'),
    [employees],
  );
  // Keyed by employee id. Those filtered out above have no entry, so their row gets undefined,
  // just like a row whose figures are still being computed.
  const figures = useWageFigures(computed);
  const veImportes = useFigure('reception.payroll_payout_amounts') === 'show';
  const { hasAccess: puedePagar } = usePermissionGuard(PAYING);

  // Checked before the data, so a failed read is never shown as an empty list or an endless
  // spinner.
  if (error)
    return (
      <FailedNotice
        what="los empleados"
        message="No se pudo leer la lista en este equipo. Cierra la pestaña y vuelve a abrirla."
        retry={() => void refetch()}
        retrying={isFetching}
      />
    );
  // Undefined means not read yet, whereas an empty array is a real answer and gets its own notice
  // below.
  if (!employees) return <LoadingSpinner text="Cargando empleados…" className="py-10" />;
  if (employees.length === 0)
    return (
      <EmptyNotice
        icon={<Wallet aria-hidden />}
        title="No hay empleados que pagar desde caja"
        description="El dueño decide qué puestos se pagan desde caja. Si te acaba de dar este permiso, cierra sesión y vuelve a entrar para que lleguen."
      />
    );
  // A failed calculation keeps the table in place: each row is told through calculoFallido, and
  // the names and periods remain readable.
  return (
    <Table>
      <TableHeader>
        <TableRow>
          <TableHead>Empleado</TableHead>
          <TableHead>Último pago</TableHead>
          <TableHead>Periodo por pagar</TableHead>
          <TableHead className="text-right">Sugerido</TableHead>
          <TableHead>
            <span className="sr-only">Acción</span>
          </TableHead>
        </TableRow>
      </TableHeader>
      <TableBody>
        {employees.map((empleado) => (
          <WagePayableRow
            key={empleado.id}
            empleado={empleado}
            cuentas={figures.data?.get(empleado.id)}
            calculoFallido={Boolean(figures.error)}
            hayTurno={cajon.sessionId !== null}
            veImportes={veImportes}
            puedePagar={puedePagar}
            onPagar={() => onPay(empleado.id)}
          />
        ))}
      </TableBody>
    </Table>
  );
}

/**
 * Reads the drawer once and shares it with the list and both cards, so they agree on the shift.
 * The dialog is mounted only after a row has been chosen and lies within the permission guard.
 */
export function WagesTab() {
  const cajon = useEfectivoDelCajon();
  // Remembers whose wage is being paid. Its key changes what the dialog uses as the React key of
  // its body, which discards the previous form and receipt.
  const paying = useDialogFor<string>();
  return (
    <div className="flex flex-col gap-3 xl:flex-row xl:items-start">
      <Card className="flex-1">
        <CardHeader className="pb-3">
          <CardTitle>Empleados que puedes pagar</CardTitle>
          <CardDescription>Sólo aparecen los puestos que el dueño marcó «se paga desde caja».</CardDescription>
        </CardHeader>
        <PayableList cajon={cajon} onPay={paying.show} />
      </Card>
      <div className="flex flex-col gap-3 xl:w-80">
        <ShiftCard cajon={cajon} />
        <PaidInShiftCard lines={cajon.sueldosPagados} />
      </div>
      <PermissionGuard {...PAYING}>
        {paying.subject && <PayWageDialog employeeId={paying.subject} opening={paying.key} {...paying.dialog} />}
      </PermissionGuard>
    </div>
  );
}
