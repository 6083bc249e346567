/** The people of a window with the time that they were there. */
import { Badge } from '@/common/ui/display/badge';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { Explained } from '@/common/ui/overlays/explained';
import {
  CORROBORATION_HINTS,
  CORROBORATION_LABELS,
  EXPOSURE_DEFINITION,
  exposureText,
  hoursText,
  nameOf,
  NOBODY,
} from './analysis-texts';
import { type ExposurePerson, peopleInOrder, type ShiftExposure } from './shifts/exposure';

/**
 * Limits only the notes under the table. The column of solo hours still shows everybody's.
 */
const MAX_SOLO_NOTES = 2;

/**
 * Names an ordinary explanation along with the fact, so that the note reads as a question to ask.
 */
const offHoursNote = ({ userName }: ExposurePerson): string =>
  `${userName ?? 'Alguien'} registró acceso con la caja ya cerrada. Puede tener una explicación normal (limpieza, mantenimiento, cerrar el local). Vale la pena preguntarlo.`;

/**
 * Takes the people in the order of peopleInOrder, as the spreadsheet does, so the screen and the
 * file list them alike.
 */
export function ExposureTable({ exposure }: { exposure: ShiftExposure }) {
  const { hasSeparation, uncoveredHours } = exposure;
  const people = peopleInOrder(exposure);
  // The definition comes first. Solo notes go to the first two people in table order who have both
  // solo time and a share: with solo minutes of 90, 0, 30 and 10, and a share each, the first and
  // third get one. Notes about access after closing have no such limit, so nobody's is dropped.
  const notes = [
    EXPOSURE_DEFINITION,
    ...people
      .filter(({ soloMinutes, share }) => soloMinutes > 0 && share > 0)
      .slice(0, MAX_SOLO_NOTES)
      .map((person) => `${nameOf(person)}: ${hoursText(person.soloMinutes / 60)} sin acompañante.`),
    ...exposure.people.filter(({ hasOffHoursPresence }) => hasOffHoursPresence).map(offHoursNote),
  ];
  // The first row is emphasised only when the people can be told apart. Otherwise its place says
  // nothing about exposure, and bold type would suggest that it does.
  return (
    <>
      <Table aria-label="Personas de la ventana">
        <TableHeader>
          <TableRow>
            <TableHead>Persona</TableHead>
            <TableHead>Corroboración</TableHead>
            <TableHead className="text-right">Dentro</TableHead>
            <TableHead className="text-right">Solo</TableHead>
            <TableHead>Exposición</TableHead>
          </TableRow>
        </TableHeader>
        <TableBody>
          {people.map((person, at) => (
            <PersonRow
              key={person.userId}
              person={person}
              hasSeparation={hasSeparation}
              isFirst={hasSeparation && at === 0}
            />
          ))}
          {uncoveredHours > 0 && (
            <TableRow className="text-secondary italic">
              <TableCell>{NOBODY.name}</TableCell>
              <TableCell />
              <TableCell className="text-right">{hoursText(uncoveredHours)}</TableCell>
              <TableCell />
              <TableCell>{NOBODY.exposure}</TableCell>
            </TableRow>
          )}
        </TableBody>
      </Table>
      <div className="flex flex-col gap-1 px-4 text-sm text-secondary">
        {notes.map((note) => (
          <p key={note}>{note}</p>
        ))}
      </div>
    </>
  );
}

/**
 * The table decides isFirst, because a row knows neither its position nor who else is listed.
 */
interface PersonRowProps {
  person: ExposurePerson;
  hasSeparation: boolean;
  isFirst: boolean;
}

/**
 * Times arrive in minutes and hoursText takes hours, hence the divisions by 60.
 */
function PersonRow({ person, hasSeparation, isFirst }: PersonRowProps) {
  const { corroboration, minutes, soloMinutes, share } = person;
  // The bar repeats the share as a width, 0.7 becoming 70%, and is hidden from screen readers
  // because the text beside it carries the meaning. No solo time is shown as a dash rather than as
  // zero hours.
  return (
    <TableRow>
      <TableCell minWidth="10rem" className={isFirst ? 'w-2/5 font-medium' : 'w-2/5'}>
        {nameOf(person)}
      </TableCell>
      <TableCell>
        <Explained text={CORROBORATION_HINTS[corroboration]}>
          <Badge>{CORROBORATION_LABELS[corroboration]}</Badge>
        </Explained>
      </TableCell>
      <TableCell className="text-right">{hoursText(minutes / 60)}</TableCell>
      <TableCell className="text-right">{soloMinutes > 0 ? hoursText(soloMinutes / 60) : '—'}</TableCell>
      <TableCell>
        <span className="flex items-center gap-2">
          <span aria-hidden className="h-1.5 w-16 overflow-hidden rounded-full bg-recessed">
            <span className="block h-full rounded-full bg-accent" style={{ width: `${Math.round(share * 100)}%` }} />
          </span>
          {exposureText(share, hasSeparation)}
        </span>
      </TableCell>
    </TableRow>
  );
}
