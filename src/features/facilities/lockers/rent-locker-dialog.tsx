/** Reserves a free locker and puts its rental into the cart, where it is charged. */
import { ShoppingCart } from 'lucide-react';
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useNoSaleReason } from '@/common/access-guards/use-no-sale-reason';
import { messageForUser } from '@/common/async/action-error';
import { useTodayDateString } from '@/common/clock/use-today';
import { esDiaValido } from '@/common/days/calendar-days';
import { formatDayLong } from '@/common/days/date-texts';
import { formatMoney } from '@/common/money/money-display';
import { handOffToPos } from '@/common/pos-hand-off';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { RENTAL_PERIODS, rentalEndDay, type RentalPeriod } from '@/common/rules/lockers/rental-periods';
import { Fact, Facts } from '@/common/ui/display/facts';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useTodayUntilChosen } from '@/common/ui/forms/use-today-until-chosen';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { type SelectedPerson, UserAutocomplete } from '@/features/people/picker/public/user-autocomplete';
import { useCartOperations } from '@/features/sales/cart/public/use-pos-cart';
import type { BranchLocker } from './locker-display';
import { rentalLine, rentalPriceOf } from './rental-line';
import { useReserveLocker } from './use-locker-changes';

/**
 * Object.keys is typed as a plain string array, while z.enum wants a tuple with at least one
 * entry, hence the cast. The order of the keys is also the order of the options in the select.
 */
const PERIODS = Object.keys(RENTAL_PERIODS) as [RentalPeriod, ...RentalPeriod[]];

/**
 * z.custom without a check accepts whatever it gets, so a missing client passes validation. The
 * dialog therefore stops a null client itself, in blockedReason and again in addToCart.
 */
const schema = z.object({
  period: z.enum(PERIODS),
  start: z.string().refine(esDiaValido, 'Seleccionar fecha'),
  client: z.custom<SelectedPerson | null>(),
});
type RentValues = z.infer<typeof schema>;

interface RentLockerDialogProps {
  /**
   * The prices on this locker itself decide which periods are offered; the default prices by size
   * aren't consulted here.
   */
  locker: BranchLocker;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/** Mount it anew for each opening. */
export function RentLockerDialog({ locker, open, onOpenChange }: RentLockerDialogProps) {
  const today = useTodayDateString();
  // Monthly is preselected even for a locker without a monthly price. The select then doesn't list
  // it, the price is 0, and blockedReason names that period until another one is chosen.
  const form = useZodForm(schema, { period: 'MONTHLY', start: today, client: null });
  useTodayUntilChosen(form, 'start', today);
  // Watching the fields renders the dialog again with each change, so the price, the summary and
  // the blocked reason follow what is chosen before anything is submitted.
  const { period, start, client } = useWatch({ control: form.control }) as RentValues;
  const { hasAccess: mayRent } = usePermissionGuard({ access: 'sales.lockers.rent' });
  const noSaleReason = useNoSaleReason();
  const { addService } = useCartOperations();
  const reserving = useReserveLocker();
  const navigate = useAppNavigate();
  const { label, durationText } = RENTAL_PERIODS[period];
  const price = rentalPriceOf(locker, period);

  // The first reason that applies wins, from what the user can't change here to what they can:
  // permission, sales being blocked, a period without a price, then the missing client. What the
  // reservation itself reports comes last, once a client is chosen. Undefined means that nothing
  // stands in the way.
  function blockedReason(): string | undefined {
    if (!mayRent) return 'No tienes permiso para rentar casilleros';
    if (noSaleReason) return noSaleReason;
    if (price <= 0) return `El período ${label} no tiene precio configurado para este casillero`;
    return client ? reserving.reason : 'Seleccione un cliente para el casillero';
  }

  // Reserves and builds the line within the callback given to addService, which supplies the tax
  // rate. It returns what addService returns, or false when there is no client or something threw.
  // An error doesn't leave this function: it is logged and shown here.
  async function addToCart({ client: renter, ...rental }: RentValues) {
    // The form's type allows null, whereas rentalLine needs a person; this check also narrows the
    // type for the callback below.
    if (!renter) return false;
    try {
      return await addService(async (taxRate) => {
        // The reservation must come before the line. If the server refuses, this await throws, no
        // line is returned for the cart, and the catch below tells the user.
        await reserving.mutateAsync(locker.id);
        return rentalLine(locker, { ...rental, client: renter }, taxRate);
      });
    } catch (error) {
      console.error('Error adding locker to cart:', error);
      // useReserveLocker has no onError, unlike the other locker changes, so this toast is where a
      // failed reservation is told. Adding one there would show the failure twice.
      toast.error('Error al reservar el casillero. Intenta nuevamente.', { description: messageForUser(error, '') });
      return false;
    }
  }

  // Periods priced at 0 are left out of the select. In the summary both dates depend on
  // esDiaValido, because a cleared date input holds an empty string, from which no end day can be
  // worked out; the fact then stays blank while the rest of the summary remains.
  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      title={`Rentar Casillero #${locker.number}`}
      description="Configure el período de renta y seleccione el cliente responsable."
      submitLabel="Agregar al Carrito"
      submitIcon={<ShoppingCart aria-hidden />}
      busyLabel="Procesando..."
      disabledReason={blockedReason()}
      onSubmit={addToCart}
      onSaved={() => {
        // Left before navigating, so that the hand-off is already there when the sales screen
        // opens.
        handOffToPos('pos_silent_entry', '1');
        navigate(ROUTES.SALES.LIST);
      }}
    >
      <FormField control={form.control} name="period" label="Período de Renta">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange} placeholder="Seleccionar período">
            {PERIODS.filter((one) => rentalPriceOf(locker, one) > 0).map((one) => (
              <SelectItem key={one} value={one}>
                {RENTAL_PERIODS[one].label} · {formatMoney(rentalPriceOf(locker, one))}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
      <FormField control={form.control} name="start" label="Fecha de Inicio">
        {(field) => <Input {...field} type="date" />}
      </FormField>
      <FormField
        control={form.control}
        name="client"
        label="Cliente Responsable"
        mark="required"
        className="col-span-2"
      >
        {({ value, onChange, disabled }) => (
          <UserAutocomplete
            value={value}
            onChange={onChange}
            disabled={disabled}
            placeholder="Buscar usuario por nombre, email o teléfono..."
          />
        )}
      </FormField>
      <section className="col-span-2 pb-2">
        <h3 className="text-sm font-medium">Resumen de la Renta</h3>
        <Facts>
          <Fact name="Fecha de inicio">{esDiaValido(start) && formatDayLong(start)}</Fact>
          <Fact name="Fecha de fin">{esDiaValido(start) && formatDayLong(rentalEndDay(start, period))}</Fact>
          <Fact name="Duración">{durationText}</Fact>
          <Fact name="Precio Total">
            <span className="font-semibold">{formatMoney(price)}</span>
          </Fact>
        </Facts>
      </section>
    </FormDialog>
  );
}
