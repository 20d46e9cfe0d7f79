/*
 * Plays a post through from draft to answers: it is written with a picture, a voice recording or a
 * topic, then found, liked, commented on and shared by somebody else. The second person gets a
 * page from browser.newPage(), which has a browser context of its own, so both can be signed in at
 * once. Most steps are taps on elements found by role and visible name; some preparation goes
 * straight to the server's functions or the database. Each step builds on the state that the one
 * before it left.
 */
import { setFollow } from '#server/contacts/follows';
import { writeComment } from '#server/posts/comments';
import { atLeast, expect, test } from './vemo';

/**
 * A small picture kept in the source, so that these uploads need no file on disk.
 */
const red = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAoAAAAKCAIAAAACUFjqAAAAEklEQVR4nGP8z4APMOGVHbHSAEEsAROxCnMTAAAAAElFTkSuQmCC', 'base64');

test('one writes a post with a picture, another likes it and answers', async ({ page, vemo, browser }) => {
  test.slow(); // two browsers
  await vemo.signUp(page, { nickname: 'Ana' });
  await page.getByRole('button', { name: 'Discover' }).click();
  await page.getByRole('button', { name: 'Moment' }).click();
  // The wait starts before the tap that opens the chooser, because an event fired earlier would be
  // missed. It is not awaited here, or the tap would never come.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Add Photo' }).click();
  await (await chooser).setFiles({ name: 'sunset.png', mimeType: 'image/png', buffer: red });
  // Seen before the reload, so that seeing it again afterwards shows the picture was kept.
  await expect(page.getByRole('button', { name: 'Remove' })).toBeVisible();
  await page.getByRole('textbox').pressSequentially('Sunset over the river');
  await page.reload(); // as a phone does that needs room
  // Text and picture must both return, so the draft has to live outside the page's memory.
  await expect(page.getByRole('textbox')).toHaveText('Sunset over the river');
  await expect(page.getByRole('button', { name: 'Remove' })).toBeVisible();
  // Names match as substrings by default; exact keeps out other buttons with "post" in their name.
  await page.getByRole('button', { name: 'Post', exact: true }).click();
  const mine = page.getByRole('article').filter({ hasText: 'Sunset over the river' }).first();
  // The prefix asks for the uploaded picture; a local preview with a blob: or data: address would
  // not match.
  await expect(mine.locator('img[src^="/files/image"]')).toBeVisible();

  const other = await browser.newPage();
  await vemo.signUp(other, { nickname: 'Ben' });
  await other.getByRole('button', { name: 'Discover' }).click();
  const post = other.getByRole('article').filter({ hasText: 'Sunset over the river' }).first();
  await post.getByRole('button', { name: 'Like' }).click();
  await expect(post.getByRole('button', { name: 'Like' })).toHaveText('1');
  // The name goes on with the count, as in "Comment 1", so the pattern fixes only its start and
  // fits before and after the comment.
  await post.getByRole('button', { name: /^Comment/ }).click();
  await other.getByRole('textbox').fill('Where is that?');
  await other.getByRole('button', { name: 'Send' }).click();
  await expect(post.getByRole('button', { name: /^Comment/ })).toHaveText('1');
  // The field must be gone before the next tap, which opens the comments anew.
  await expect(other.getByRole('textbox')).toBeHidden();
  await post.getByRole('button', { name: /^Comment/ }).click();
  await expect(other.getByText('Where is that?')).toBeVisible();
  await expect(other.getByRole('heading', { name: 'Comments (1)' })).toBeVisible();

  // One like and one comment make 2. Ana's page was not reloaded since she posted, so the count
  // has to reach it by itself.
  await page.getByRole('button', { name: 'Interactions 2' }).click();
  await page.getByRole('button', { name: 'Where is that?' }).click();
  await expect(page.getByRole('heading', { name: 'Comments (1)' })).toBeVisible();
});

test('one says something in a post, and it can be heard', async ({ page, vemo }) => {
  await vemo.signUp(page, { nickname: 'Ana', open: '/#/ugcPostCreater' });
  await page.getByRole('button', { name: 'Emoji' }).click();
  await page.getByRole('button', { name: '🎉' }).click();
  // Right after another tool it takes no tap yet.
  await expect(async () => {
    // An ignored tap shows no timer, so the block fails after a second and is tried again. With
    // exact, the finished recording, whose name ends in its length, does not match.
    await page.getByRole('button', { name: 'Voice message', exact: true }).click();
    await expect(page.getByRole('timer')).toBeVisible({ timeout: 1000 });
  }).toPass();
  // The check is repeated until it holds, so it also lets the recording run on before OK ends it.
  await expect(page.getByRole('timer')).toHaveText(atLeast(5));
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await expect(page.getByRole('button', { name: /Voice message \d+"/ })).toBeVisible();
  await page.getByRole('button', { name: 'Post', exact: true }).click();
  // Whoever came from elsewhere finds the post on their own page.
  const post = page.getByRole('article').filter({ hasText: '🎉' }).first();
  // toBeVisible would also pass for a post that is scrolled out of view.
  await expect(post).toBeInViewport();
  const voice = post.getByRole('button', { name: /Voice message \d+"/ });
  // It stops when it leaves the view, as while the page above it still fills.
  await expect(async () => {
    await voice.click();
    await expect(voice).toHaveAttribute('aria-pressed', 'true', { timeout: 1000 });
  }).toPass();
});

test('one writes about a topic, another finds it there, likes a comment, and sends it to two friends at once', async ({
  page,
  vemo,
  browser,
}) => {
  test.slow(); // two browsers, and friends are synced a few seconds after the start
  const ana = await vemo.signUp(page, { nickname: 'Ana', open: '/#/ugcPostCreater' });
  await page.getByRole('textbox').fill('My cat has learned to open the fridge');
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Add Photo' }).click();
  await (await chooser).setFiles({ name: 'cat.png', mimeType: 'image/png', buffer: red });
  await page.getByRole('button', { name: '# Pets' }).click();
  await page.getByRole('button', { name: 'Post', exact: true }).click();
  await expect(page.getByText('Published successfully')).toBeVisible();
  // The query looks once and does not retry, so the notice above must have appeared first. The
  // highest id for this uid is Ana's newest post.
  const post = vemo.database.get<{ id: bigint }>('SELECT max(id) AS id FROM post WHERE uid = ?', [ana.uid])!;
  // The comment is Ana's own, since she is the one who must be told of the like at the end.
  writeComment(vemo, { uid: ana.uid, postId: post.id, content: 'Now we need a lock' });

  const other = await browser.newPage();
  const ben = await vemo.signUp(other, { nickname: 'Ben' });
  for (const nickname of ['Cleo', 'Dan']) {
    const friend = vemo.newPerson({ nickname });
    // The follows go both ways, and the Friends region below is expected to offer both people.
    setFollow(vemo, ben.uid, friend.uid);
    setFollow(vemo, friend.uid, ben.uid);
  }
  // The follows were made after Ben's page had started, so it starts once more.
  await other.reload();
  await other.getByRole('button', { name: 'Discover' }).click();
  await other.getByRole('tab', { name: 'Topics' }).click();
  await other.getByRole('button', { name: 'Every day' }).click();
  await other.getByRole('button', { name: /# Pets/ }).click();
  const found = other.getByRole('article').filter({ hasText: 'open the fridge' });
  await found.getByRole('button', { name: 'Comment 1' }).click();
  // Narrowed to the comment's list item, because the post has a Like button too.
  const like = other.getByRole('listitem').filter({ hasText: 'Now we need a lock' }).getByRole('button', { name: 'Like' });
  await like.click();
  await expect(like).toHaveText('1');
  await other.getByRole('button', { name: 'More', exact: true }).click();
  await other.getByRole('button', { name: 'Share' }).click();
  const friends = other.getByRole('region', { name: 'Friends' });
  for (const name of ['Cleo', 'Dan']) await friends.getByRole('checkbox', { name }).check();
  // The number is that of the friends ticked above.
  await other.getByRole('button', { name: 'Send (2)' }).click();
  await other.getByRole('button', { name: 'OK', exact: true }).click();
  await expect(other.getByRole('dialog')).toHaveCount(0);
  await page.goto('/#/ugcInteract');
  await expect(page.getByText('Liked your comment')).toBeVisible();
});
