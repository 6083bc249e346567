/** What is about to be booked, and what is still missing. */
import type { ReactNode } from 'react';
import { type DayString } from '@/common/days/calendar-days';
import { minutesOfTime, timeOfMinutes } from '@/common/days/clock-times';
import { formatWeekdayLong } from '@/common/days/date-texts';
import { formatMoney } from '@/common/money/money-display';
import { specialtyLabel } from '@/common/rules/classes/type-labels';
import { Badge } from '@/common/ui/display/badge';
import { Fact, Facts } from '@/common/ui/display/facts';
import { Status } from '@/common/ui/display/status';
import type { Specialist, SpecialistService } from '@/features/classes/specialists/public/specialists';
import type { SelectedPerson } from '@/features/people/picker/public/user-autocomplete';

/**
 * Plain values from the booking form. The specialist and the service are looked up by id, so they
 * are undefined before a choice and also while the chosen id isn't among the loaded rows.
 */
interface AppointmentSummaryProps {
  client: SelectedPerson | null;
  specialist: Specialist | undefined;
  service: SpecialistService | undefined;
  day: DayString;
  /**
   * "HH:MM", or null until a time is chosen.
   */
  time: string | null;
}

/**
 * One element that stands in for every row without a value, so it lives outside the component.
 */
const PENDING = <span className="text-secondary">Por seleccionar</span>;

export function AppointmentSummary({ client, specialist, service, day, time }: AppointmentSummaryProps) {
  // Stays falsy until both a time and a service are there, since the end comes from the service's
  // length: 10:00 with 30 minutes ends at 10:30. A time without a service therefore counts as
  // missing.
  const end = time && service && timeOfMinutes(minutesOfTime(time) + service.duration);
  // The third entry is what the note says while the second is falsy. Names must differ, because
  // they serve as keys in both lists below.
  const rows: [name: string, value: ReactNode, missing: string][] = [
    [
      'Cliente',
      client && (
        <>
          {client.name} <Badge>{client.isMember ? 'Miembro' : 'Usuario'}</Badge>
        </>
      ),
      'Selecciona o registra un cliente',
    ],
    [
      'Especialista',
      specialist &&
        [`${specialist.fullName} (${specialtyLabel(specialist.specialty)})`, specialist.branchName]
          .filter(Boolean)
          .join(' · '),
      'Selecciona un especialista',
    ],
    [
      'Servicio',
      service && (
        <>
          {service.name} - {formatMoney(service.price)} <Badge>{service.duration} min</Badge>
        </>
      ),
      'Selecciona un servicio',
    ],
    ['Fecha', formatWeekdayLong(day), 'Selecciona una fecha'],
    ['Horario', end && `${time} - ${end} (${service.duration} minutos)`, 'Selecciona un horario'],
  ];
  // The same test for a falsy value as `value || PENDING` below, so a row drawn as pending is also
  // named in the note, and the status turns to complete when none is left.
  const missing = rows.filter(([, value]) => !value);
  return (
    <div>
      <div className="flex items-center justify-between gap-2">
        <h3 className="font-medium">Resumen de la Cita</h3>
        {missing.length === 0 ? <Status>Completo</Status> : <Status tone="warning">Incompleto</Status>}
      </div>
      <Facts className="mt-1">
        {rows.map(([name, value]) => (
          <Fact key={name} name={name}>
            {value || PENDING}
          </Fact>
        ))}
      </Facts>
      {missing.length > 0 && (
        <div className="mt-2 text-sm text-secondary">
          <p>
            <strong>Nota:</strong> Completa todos los campos requeridos para poder agendar la cita.
          </p>
          {missing.map(([name, , text]) => (
            <p key={name}>• {text}</p>
          ))}
        </div>
      )}
    </div>
  );
}
