/*
 * Defines the questionnaire for customers and keeps what they tick. Each question becomes view
 * data with a signal of chosen indices, and is turned back into the same message shape for
 * sending. Choices are remembered as positions from 0, so the order of a question's choices must
 * not change between showing and sending.
 */
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { computed, type Signal, signal } from '@preact/signals';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { takeTurn } from '#core/store/howOften';
import type { PlainMessageKey } from '#l10n';
import type { LocalizableString } from '#proto/core/text_pb';
import { type SurveyItem, SurveyItemSchema } from '#proto/gameaccompany/evaluations_pb';
import { Order } from '#proto/gameaccompany/order_pb';

const question = (ask: PlainMessageKey, choices: readonly PlainMessageKey[]) => ({
  ask: { id: ask },
  choiceList: choices.map((id) => ({ id })),
});

/** What customers are asked once, after they have reviewed an order */
export const afterOrder: readonly SurveyItem[] = [
  create(SurveyItemSchema, {
    question: {
      case: 'singleChoiceQuestion',
      value: question('questionnaire_again', ['questionnaire_again_1', 'questionnaire_again_2', 'questionnaire_again_3']),
    },
  }),
  create(SurveyItemSchema, {
    question: {
      case: 'multipleChoiceQuestion',
      value: question('questionnaire_matters', [
        'accompany_comments_game_ability_text',
        'accompany_comments_service_attitude_text',
        'order_confirm_unit_price',
        'ladder_player_edit_voice_title',
      ]),
    },
  }),
];

/** Asks customers about playmates, once. */
export async function askCustomer(): Promise<void> {
  // The turn is asked for before the page opens and doesn't depend on answers being sent.
  if (takeTurn({ key: 'companion_questionnaire', inAll: 1 })) await openPage('questionnaire');
}

export interface SurveyQuestion {
  /** Its place among all, from 1 on */
  readonly number: number;
  readonly ask: LocalizableString | undefined;
  readonly choices: readonly LocalizableString[];
  readonly isMultiple: boolean;
  readonly chosen: Signal<readonly number[]>;
}

/** Some questions with what has been chosen so far. It can be sent once each has an answer. */
export function createSurvey(items: readonly SurveyItem[]) {
  // An item without a question yields an empty array, which flatMap drops, yet numbers follow the
  // original places: if the second of three is empty, the others are 1 and 3.
  const questions = items.flatMap(({ question: { case: kind, value } }, place): SurveyQuestion | [] =>
    value
      ? {
          number: place + 1,
          ask: value.ask,
          choices: value.choiceList,
          isMultiple: kind === 'multipleChoiceQuestion',
          chosen: signal([]),
        }
      : [],
  );
  // On an empty list every() is true, so the length check keeps a survey without questions from
  // counting as complete.
  const isComplete = computed(() => questions.length > 0 && questions.every(({ chosen }) => chosen.value.length > 0));

  function toggle({ isMultiple, chosen }: SurveyQuestion, index: number) {
    const before = chosen.peek();
    // A second tap takes a choice back, for single questions too. Multiple choices stay ascending:
    // 2, then 0 gives [0, 2]. A single choice replaces the one before.
    if (before.includes(index)) chosen.value = before.filter((one) => one !== index);
    else chosen.value = isMultiple ? [...before, index].sort((a, b) => a - b) : [index];
  }

  const answers = (): MessageInitShape<typeof SurveyItemSchema>[] =>
    questions.map(({ ask, choices: choiceList, isMultiple, chosen }) => {
      // An unanswered single question would go out as 0, the same as its first choice, so
      // isComplete has to hold before sending.
      const chosenIndex = [...chosen.peek()];
      return isMultiple
        ? { question: { case: 'multipleChoiceQuestion', value: { ask, choiceList: [...choiceList], chosenIndex } } }
        : { question: { case: 'singleChoiceQuestion', value: { ask, choiceList: [...choiceList], chosenIndex: chosenIndex[0] ?? 0 } } };
    });
  const send = () => unaryCall(Order.method.submitSurvey, { surveyItemList: answers() });

  return { questions, isComplete, toggle, send };
}
