/** Who an employee is and how to reach them. */
import { Mail, Phone } from 'lucide-react';
import type { ReactNode } from 'react';
import { formatDay } from '@/common/days/date-texts';
import { ExternalLink, mailtoHref, telHref } from '@/common/links/outside-links';
import { MemberAvatar } from '@/common/people/member-avatar';
import { Card, CardContent } from '@/common/ui/display/card';
import { Fact, Facts } from '@/common/ui/display/facts';
import type { Employee } from '@/features/staff/records/public/employees';
import { employeeName } from '../records/employee-texts';

/**
 * Keeps the first ten characters, the calendar day, so a stored '2026-03-02T00:00:00Z' is
 * formatted from '2026-03-02'. Null, undefined and an empty string all give the fallback text, so
 * formatDay is never handed a missing value.
 */
const day = (stored: string | null | undefined) => (stored ? formatDay(stored.slice(0, 10)) : 'No especificada');

/**
 * Works from the employee record first and from the linked account second. The account may be
 * absent, which is why each read of it is optional: name and initials, address and birthday then
 * fall back to blanks or to the texts for missing data.
 */
export function EmployeeProfileCard({ employee }: { employee: Employee }) {
  const { user, workEmail, workPhone, startDate, emergencyContactName, emergencyContactPhone } = employee;
  // With || rather than ??, an empty work address also gives way to that of the account. If both
  // are blank, the link isn't drawn at all. The phone below follows the same rule.
  const email = workEmail || user?.email;
  const phone = workPhone || user?.phone;
  return (
    <Card aria-label="Perfil">
      <CardContent className="gap-4">
        <div className="flex items-center gap-3">
          <MemberAvatar
            foto={user?.profilePictureUrl}
            nombre={employeeName(employee)}
            iniciales={(user?.name.charAt(0) ?? '') + (user?.lastName?.charAt(0) ?? '')}
            className="size-14 text-xl"
          />
          <div className="flex min-w-0 flex-col gap-1">
            {email && (
              <ContactLink href={mailtoHref(email)} detail="Escribir un correo" icon={<Mail aria-hidden />}>
                {email}
              </ContactLink>
            )}
            {phone && (
              <ContactLink href={telHref(phone)} detail="Llamar por teléfono" icon={<Phone aria-hidden />}>
                {phone}
              </ContactLink>
            )}
          </div>
        </div>
        <section>
          <h2 className="font-semibold">Información Personal</h2>
          <Facts>
            <Fact name="Fecha de Inicio">{day(startDate)}</Fact>
            <Fact name="Dirección">
              <span title={user?.address ?? undefined} className="block truncate">
                {user?.address || 'No especificada'}
              </span>
            </Fact>
            <Fact name="Fecha de Nacimiento">{day(user?.birthDate)}</Fact>
          </Facts>
        </section>
        <section>
          <h2 className="font-semibold">Contacto de Emergencia</h2>
          {emergencyContactName ? (
            <div className="mt-1.5 flex flex-col gap-1">
              <p>{emergencyContactName}</p>
              {emergencyContactPhone && (
                <ContactLink
                  href={telHref(emergencyContactPhone)}
                  detail="Llamar al contacto de emergencia"
                  icon={<Phone aria-hidden />}
                >
                  {emergencyContactPhone}
                </ContactLink>
              )}
            </div>
          ) : (
            <p className="mt-1.5 text-secondary">No se ha registrado contacto de emergencia</p>
          )}
        </section>
      </CardContent>
    </Card>
  );
}

/**
 * The children are a plain string and not a node, because the same text serves as the tooltip too.
 */
interface ContactLinkProps {
  href: string;
  detail: string;
  icon: ReactNode;
  children: string;
}

/**
 * Takes out the icon and the text and passes the rest, href and detail, on to ExternalLink. A long
 * address is cut by truncate, which needs min-w-0 on the flex parent to be able to shrink; the
 * title still shows it whole.
 */
const ContactLink = ({ icon, children, ...link }: ContactLinkProps) => (
  <ExternalLink
    {...link}
    title={children}
    className="flex min-w-0 items-center gap-2 rounded-sm text-secondary hover:text-main [&_svg]:size-3.5 [&_svg]:shrink-0"
  >
    {icon}
    <span className="truncate">{children}</span>
  </ExternalLink>
);
