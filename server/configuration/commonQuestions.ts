/** What many people ask, by topic, with the answers: in English, translated in `names.json`. */
export const commonQuestions: Readonly<Record<string, readonly { question: string; answer: string }[]>> = {
  'Sound and microphone': [
    {
      question: 'Why does nobody hear me?',
      answer:
        'Take a seat and switch your microphone on. If it stays silent, allow Vemo to use the microphone in the settings of your device.',
    },
    {
      question: 'Why do I hear nobody?',
      answer: 'Turn up the volume of your device, then leave the room and enter it again.',
    },
  ],
  'Coins and payment': [
    {
      question: 'Where are the coins that I bought?',
      answer:
        'A purchase that was interrupted is completed the next time that you open Vemo. If the coins are still missing then, write to us.',
    },
    { question: 'What can I do with coins?', answer: 'Give gifts, buy decorations and play with companions.' },
  ],
  'Something else': [
    { question: 'Somebody insults me. What can I do?', answer: 'You can block and report people on their profile.' },
    { question: 'How do I delete my account?', answer: 'Open the settings. You find it at the end of the list.' },
  ],
};
