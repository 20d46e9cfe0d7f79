/*
 * Runs the proof by photos against a real service: pictures are uploaded as the app would do it,
 * and their addresses are then handed in. The order matters, because Ben tries Ana's photos before
 * she uses them herself.
 */
import { expect, test } from 'vitest';
import { App } from '#proto/app/app_pb';
import { Anchor } from '#proto/misc_v2/misc_v2_pb';
import { signedInPerson, useService } from '#server/testing';
import { forgetProof, hasProof } from './proofs';

const service = await useService({ world: 'still' });

const host = () => signedInPerson(service, {}, { app: App, anchor: Anchor });
/**
 * The leading bytes are the same for each photo, so two of them differ exactly when their texts
 * do.
 */
const jpeg = (text: string) => Buffer.concat([Buffer.from([0xff, 0xd8, 0xff, 0xe0]), Buffer.from(text)]);

async function photograph({ app }: ReturnType<typeof host>, contents: readonly string[]) {
  const { urls } = await app.uploadImage({ fileType: contents.map(() => 'jpeg') });
  const send = ({ uploadUrl }: (typeof urls)[number], index: number) =>
    fetch(service.address + uploadUrl, { method: 'PUT', body: jpeg(contents[index]!) });
  await Promise.all(urls.map(send));
  return urls.map(({ downloadUrl }) => downloadUrl);
}

test('a host proves to be real by photos of their own that differ; those of others, and the same one again, are refused', async () => {
  const [ana, ben] = [host(), host()];
  // Five uploads with equal contents give one digest, fewer than the three that are needed.
  const same = await photograph(ana, ['a', 'a', 'a', 'a', 'a']);
  await expect(ana.anchor.uploadAgentOwnerRealInfoApi({ realInfo: same })).rejects.toThrow('face the camera');
  const realInfo = await photograph(ana, ['1', '2', '3', '4']);
  // These four differ, so what fails here is that Ben did not upload them.
  await expect(ben.anchor.uploadAgentOwnerRealInfoApi({ realInfo })).rejects.toThrow('face the camera');
  await ana.anchor.uploadAgentOwnerRealInfoApi({ realInfo });
  expect([hasProof(service, ana.uid), hasProof(service, ben.uid)]).toEqual([true, false]);
  forgetProof(service, ana.uid);
  expect(hasProof(service, ana.uid)).toBe(false);
});
