/*
 * Holds the lines for greeting somebody new and offers each as text and as sound.
 * `spokenGreetings` builds addresses from language, place in the list and voice, and
 * `serveGreetings` takes the same three parts out of a requested address to make the sound. The
 * two have to agree on that form, and the order of `greetings` is part of it.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { MessageInitShape } from '@bufbuild/protobuf';
import type { SayHelloVoiceSchema } from '#proto/closefriend/closefriend_pb';
import { Gender } from '#proto/core/enums_pb';
import type { Service } from '#server/base/service';
import { secondsToSay, speechOf } from '#server/calls/speech';
import { named, spokenIn } from '#server/configuration/names';
import { sendSound } from '#server/files/sendSound';
import { userInfoOf } from '#server/profile/people';

/** What one can say to somebody new, written or spoken */
export const greetings = [
  'Hi, you’ve lit up this platform!',
  'Can we get to know each other and be friends?',
  'Hope you’re having a good time! Are you a new user?',
  'I haven’t seen you before, are you new here?',
];

/** The same lines as somebody like this person says them. */
export function spokenGreetings(service: Service, uid: bigint, language: string): MessageInitShape<typeof SayHelloVoiceSchema>[] {
  const voice = userInfoOf(service, uid).gender === Gender.MALE ? 'low' : 'high';
  return greetings.map((greeting, place) => {
    // Translated first, as the length in seconds below is worked out from the words that are
    // really spoken.
    const value = named(greeting, language);
    return {
      voiceUrl: `/hello/${spokenIn(language)}-${place}-${voice}.mp3`,
      title: { value },
      isSelected: !place,
      voiceDuration: Math.ceil(secondsToSay(value)),
    };
  });
}

/** Answers "/hello/es-0-high.mp3", which older messages call ".ogg". */
export async function serveGreetings(request: IncomingMessage, response: ServerResponse): Promise<void> {
  // The place is a single digit, so the form has room for ten lines, 0 to 9. A query after the
  // ending is allowed and ignored.
  const [, language = '', place = '', voice] = /^\/hello\/([a-z]{2,3})-(\d)-(high|low)\.(?:mp3|ogg)(?:\?|$)/.exec(request.url ?? '') ?? [];
  const greeting = greetings[Number(place)];
  // Both checks are needed. An address that doesn't match leaves `place` empty, and `Number('')`
  // is 0, which finds the first greeting, so only the missing voice gives it away. A place such as
  // 7 matches but finds no greeting.
  if (!greeting || !voice) return void response.writeHead(404).end();
  const { file } = await speechOf(named(greeting, language), voice as 'high' | 'low');
  sendSound(request, response, file);
}
