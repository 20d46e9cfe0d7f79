/*
 * Asks the service for a place to upload to, sends a small drawing there from inside the browser,
 * and loads it back beside pictures that the service has itself. An address that gives no proper
 * picture makes decode reject, and the test fails.
 */
import { uploadPlace } from '#server/files/uploads';
import { expect, test } from './vemo';

test('a picture that somebody sends shows on the page, beside drawn faces', async ({ page, vemo }) => {
  const { uid } = vemo.newPerson();
  const { uploadUrl, downloadUrl } = uploadPlace(vemo, uid, 'image', 'png');
  await page.goto('/');
  const widths = await page.evaluate(
    async ([upload, ...addresses]) => {
      const canvas = Object.assign(document.createElement('canvas'), { width: 30, height: 20 });
      const picture = await new Promise<Blob | null>((done) => canvas.toBlob(done));
      await fetch(upload!, { method: 'PUT', body: picture });
      const load = async (src: string) => {
        const image = Object.assign(new Image(), { src });
        await image.decode();
        return image.naturalWidth;
      };
      return Promise.all(addresses.map(load));
    },
    [uploadUrl, downloadUrl, `/avatar/user/${uid}`, '/avatar/channel/1', '/pictures/rose.svg'],
  );
  // Promise.all keeps the order of the addresses: 30 is the width of the canvas sent above, then
  // come the person's face, the channel's face and the rose.
  expect(widths).toEqual([30, 288, 200, 432]);
});
