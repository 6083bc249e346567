/** "Resultados": the rounds that are over, one at a time, with their winners. */
import { useState } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { Button } from '@/common/ui/controls/button';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@/common/ui/controls/tabs';
import { Card, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { useRounds } from '../client/jukebox-queries';
import type { JukeboxRound } from '../client/jukebox-records';
import type { TakeAddedSongs } from '../official-list/use-official-list-draft';
import { copyToClipboard, JukeboxEmptyState } from '../songs/jukebox-notices';
import { jukeboxReadState } from '../songs/jukebox-read-state';
import { dayMonthText, winnersLabel } from '../songs/jukebox-texts';
import { RoundWinnersList } from './round-winners-list';
import { roundWinnersText, winnersByRank } from './round-winners-text';

interface ResultsTabProps {
  onAdded?: TakeAddedSongs;
}

/**
 * Keeps just the id of the picked tab in state. The round itself is looked up in the query data on
 * each render, so a refetch shows its new state without any syncing.
 */
export function ResultsTab({ onAdded }: ResultsTabProps) {
  const rounds = useRounds();
  const zone = useGymTimeZone();
  const [chosenId, setChosenId] = useState<string | null>(null);

  // Loading and failure are answered only after the hooks above, because React needs the same
  // hooks to run on each render.
  const missing = jukeboxReadState(rounds);
  if (missing) return missing;
  // Whatever is not open counts as over, so a round whose winners are still being revealed gets a
  // tab too.
  const closed = (rounds.data?.data ?? []).filter(({ state }) => state !== 'open');
  // Falls back to the first closed round while nothing is chosen, or when the chosen id is no
  // longer in the list. With closed rounds r3 and r2 and no choice, r3 is shown. The order is the
  // one the query gave, and without closed rounds this is undefined.
  const shown = closed.find(({ id }) => id === chosenId) ?? closed[0];
  if (!shown)
    return (
      <Card>
        <JukeboxEmptyState
          titulo="Todavía no hay resultados"
          detalle="Cada domingo a las 8:00 p.m. se revela el top 5 de la semana."
        />
      </Card>
    );
  if (closed.length === 1) return <RoundResultsCard round={shown} zona={zone} onAdded={onAdded} />;
  // The tabs follow shown.id and not chosenId, which is null until the first click. That way the
  // fallback round has its tab marked and its panel open.
  return (
    <Tabs value={shown.id} onValueChange={(id) => setChosenId(String(id))} className="flex flex-col gap-3">
      <TabsList aria-label="Rondas" className="h-auto flex-wrap self-start">
        {closed.map(({ id, startsAt, closesAt }) => (
          <TabsTrigger key={id} value={id} className="h-7 flex-none">
            {dayMonthText(startsAt, zone)} – {dayMonthText(closesAt, zone)}
          </TabsTrigger>
        ))}
      </TabsList>
      <TabsContent value={shown.id}>
        <RoundResultsCard round={shown} zona={zone} onAdded={onAdded} />
      </TabsContent>
    </Tabs>
  );
}

interface RoundResultsCardProps {
  round: JukeboxRound;
  zona: string;
  onAdded: TakeAddedSongs | undefined;
}

function RoundResultsCard({ round, zona, onAdded }: RoundResultsCardProps) {
  const isRevealed = round.state === 'revealed';
  // The array is empty both before the reveal and for a round without songs, so isRevealed is
  // asked again below to tell the two notices apart. Either way the copy button and the list are
  // left out.
  const winners = isRevealed ? winnersByRank(round) : [];
  const label = winnersLabel(winners.length);
  return (
    <Card className="pb-3">
      <CardHeader className="items-center justify-between">
        <div>
          <CardTitle>
            Semana del {dayMonthText(round.startsAt, zona)} al {dayMonthText(round.closesAt, zona)}
          </CardTitle>
          {!isRevealed && <CardDescription>El top 5 se está revelando.</CardDescription>}
        </div>
        {winners.length > 0 && (
          <Button
            variant="neutral"
            size="small"
            onClick={() => void copyToClipboard(roundWinnersText(round, zona), label.conArticulo)}
          >
            Copiar {label.corto}
          </Button>
        )}
      </CardHeader>
      {isRevealed && winners.length === 0 && <JukeboxEmptyState titulo="Esta ronda no tuvo canciones" />}
      {winners.length > 0 && <RoundWinnersList round={round} ganadoras={winners} onAdded={onAdded} />}
    </Card>
  );
}
