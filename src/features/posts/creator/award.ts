import { unaryCall } from '#core/rpc';
import type { TopicInfo } from '#proto/ugc/post_pb';
import { Ugc } from '#proto/ugc/ugc_pb';

interface Proposal {
  readonly content: string;
  readonly files: readonly File[];
  readonly topic: TopicInfo | undefined;
}

/** What somebody may want to tell who has just won something: words, a picture and a topic, all of which they can change. */
export async function proposeAwardPost(count: number, scene: number): Promise<Proposal> {
  const { content, imgUrls, topicId } = await unaryCall(Ugc.method.getDiamondDefaultShare, {
    awardNumDesc: `${count}`,
    awardScene: scene,
  });
  const [topics, files] = await Promise.all([
    topicId ? unaryCall(Ugc.method.getTopicDetails, { topicIdList: [topicId] }) : undefined,
    Promise.all(imgUrls.map(pictureAt)),
  ]);
  return { content, files, topic: topics?.topicInfoList[0] };
}

/** A picture of the service as a file like one from the phone: what it draws itself can't be sent back as it is. */
async function pictureAt(address: string, index: number): Promise<File> {
  const image = new Image();
  image.src = address;
  await image.decode();
  const canvas = document.createElement('canvas');
  canvas.width = image.naturalWidth;
  canvas.height = image.naturalHeight;
  canvas.getContext('2d')!.drawImage(image, 0, 0);
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', 0.9));
  return new File([blob!], `award-${index}.jpg`, { type: 'image/jpeg' });
}
