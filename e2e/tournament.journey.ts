/*
 * Takes one player through a whole tournament game in a short time. Instead of waiting, it moves
 * the stored starting times, first of the player who is alone, then of her team and match, and
 * each move brings the page to its next stage. The buttons have to be tapped in that order, as
 * each belongs to its stage.
 */
import { tellTeam } from '#server/championship/membership';
import { teamOf } from '#server/championship/records';
import { expect, test } from './vemo';

test('somebody alone signs up for the tournament, plays with people of the world and wins', async ({ page, vemo }) => {
  test.slow(); // a whole game
  const { uid } = await vemo.signUp(page, { nickname: 'Ana', open: '/#/championship' });
  // Sets the start to so many seconds from now, negative for the past: -40 means that the game
  // began 40 seconds ago. Team and match each store the time, so both get the same value, and
  // `tellTeam` follows because the rows were changed behind the app's back. Ana must already have
  // a team and lead it, or the first update finds no row.
  const beginIn = (seconds: number) => {
    const at = Date.now() + seconds * 1000;
    vemo.database.run('UPDATE champion_team SET begins_at = ? WHERE leader_uid = ?', [at, uid]);
    vemo.database.run('UPDATE champion_match SET begins_at = ? WHERE id IN (SELECT match_id FROM champion_lineup WHERE uid = ?)', [
      at,
      uid,
    ]);
    tellTeam(vemo, teamOf(vemo, uid)!);
  };
  await page.getByRole('button', { name: '2V2 Duel' }).click();
  await page.getByRole('button', { name: 'Register', exact: true }).last().click();
  await page.getByRole('button', { name: 'YES' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  const own = page.getByRole('region', { name: 'My tournament' });
  await expect(own).toContainText('create your own team');

  // Shortly before the game, who is still alone gets teammates.
  vemo.database.run('UPDATE champion_alone SET begins_at = ? WHERE uid = ?', [Date.now() + 240_000, uid]);
  // This text shows that she has a team now, which `beginIn` relies on.
  await expect(own).toContainText('take the mic');
  beginIn(240);
  await own.getByRole('button', { name: 'Enter' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click(); // needs no game ID
  const strip = page.getByRole('region', { name: 'Tournament' });
  await expect(strip.getByRole('button', { name: 'Ready' })).toBeVisible();
  beginIn(100);
  await strip.getByRole('button', { name: 'Ready', exact: true }).click();
  await expect(strip).toContainText('Opponents will be matched');

  beginIn(-40);
  await page.getByRole('button', { name: "Let's go" }).click();
  // The game now counts as begun 11 minutes and 40 seconds ago, and the strip offers the upload.
  beginIn(-700);
  await strip.getByRole('button', { name: 'Upload' }).click();
  await page.getByRole('button', { name: 'Victory' }).click();
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(strip).toContainText('have been uploaded');
  vemo.database.run('UPDATE champion_report SET reported_at = 0'); // the others have thought long enough
  await expect(page.getByText('Your team has won')).toBeVisible();
});
