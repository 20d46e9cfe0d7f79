/** What people posted before the first start: writer's nickname, topic, text. The last one is the newest. */
export type PostLine = readonly [string, string, string];

// biome-ignore format: one line for each post
export const posts: readonly PostLine[] = [
  ['Putri Ayu', 'Mobile Legends', 'Akhirnya Mythic! Terima kasih tim yang sabar.'],
  ['Bagas', 'Free Fire', 'Tiga headshot, satu ban motor, nol penyesalan.'],
  ['Emily', 'Good news', 'My student beat me at chess today. Proudest loss ever.'],
  ['Nour', 'Karaoke', 'غنيت أم كلثوم لأول مرة قدام ناس. رجلي كانت بترجف.'],
  ['Lucas', 'Free Fire', 'Procuro squad calmo para ranqueada, de noite.'],
  ['Hana', 'Pets', 'うちの猫がキーボードで「おはよう」と打ちました（たぶん）。'],
  ['Priya', 'Food', 'Ginger chai is a personality trait.'],
  ['Reem', 'Books', 'انتهيت من رواية جديدة. من يريد أن نتكلم عنها الليلة؟'],
  ['Mateo', 'Music', 'Aprendí tres acordes. Ya me siento famoso.'],
  ['Can Yılmaz', 'Mobile Legends', 'Takımda ego değil çay olsun.'],
  ['Linh', 'Karaoke', 'Hát xong mất giọng, nhưng vui cả tuần.'],
  ['Olivia', 'Good news', 'New job on Monday! Send calming songs.'],
  ['Karim', 'Birthday', 'شكراً لكل من حضر غرفة عيد ميلادي، كنتم أجمل هدية.'],
  ['Ploy', 'Karaoke', 'คืนนี้ร้องเพลงช้าอย่างเดียว ใครมาด้วยกันบ้าง'],
  ['Camila Souza', 'Music', 'Violão novo, vizinhos com medo.'],
  ['Arjun', 'Free Fire', 'Booyah with two percent battery. Heart rate still recovering.'],
  ['Amelie', 'Food', 'J’ai raté le soufflé, mais pas la soirée.'],
  ['Wanjiru', 'Sport', 'Ten kilometres before breakfast. Now I talk slowly in the room.'],
  ['Youssef', 'PUBG', 'محتاج قناص صبور وسواق ما بيقعش من الكوبري.'],
  ['Jiwoo', 'Music', '새벽에 어울리는 노래 추천해 주세요.'],
  ['Dewi Lestari', 'Karaoke', 'Lagu galau itu vitamin.'],
  ['Marcus', 'Music', 'Open mic every evening. No jury, only friends.'],
  ['Valentina', 'Food', 'Tacos primero, karaoke después. Ese es el orden.'],
  ['Zara', 'Poetry', 'کچھ لوگ شعر سناتے ہیں، کچھ لوگ شعر ہوتے ہیں۔'],
  ['Giulia', 'Food', 'La nonna ha ascoltato la mia stanza e ha chiesto una canzone.'],
  ['Noah', 'Games', 'Anyone up for co-op tonight? I bring snacks and bad jokes.'],
  ['Ayşe', 'Good news', 'Bugün odada üç yeni arkadaş edindim.'],
  ['Faisal', 'Coffee', 'القهوة الثالثة اليوم، والسوالف ما خلصت.'],
  ['Ana Beatriz', 'Birthday', 'Quem vem cantar parabéns comigo hoje?'],
  ['Jack', 'Games', 'Lost eleven rounds. Won the twelfth. Retiring as a legend.'],
  ['Maria Clara', 'Karaoke', 'Scored 98 and the machine broke. Coincidence? I think not.'],
  ['Amara', 'Music', 'Made a playlist for people who cook and dance at the same time.'],
];

/** What customers have said of companions. */
export const reviews = [
  'Won four in a row!',
  'Sabar dan lucu, besok main lagi.',
  'لعب ممتاز وأخلاق عالية',
  'Calm, even when I was not.',
  'Muito gente boa',
  '',
];

/** Whom people of the world look for: writer's nickname, game, text. */
// biome-ignore format: one line for each card
export const wanted: readonly (readonly [string, string, string])[] = [
  ['Rizky', 'mobile_legends', 'Cari roamer yang sabar, push Mythic malam ini'],
  ['Yoga Pratama', 'mobile_legends', 'Tank siap, butuh marksman yang tidak AFK'],
  ['Jomar', 'mobile_legends', 'Jungler here. Need a mid who buys boots'],
  ['Putri Ayu', 'mobile_legends', 'Support main, ikut party siapa saja asal tidak toxic'],
  ['Can Yılmaz', 'mobile_legends', 'Takım arıyorum, ego yok, çay var'],
  ['Paolo', 'mobile_legends', 'Epic stack after nine, mic on please'],
  ['Minh Quân', 'mobile_legends', 'Cần một hỗ trợ đi cùng, đánh vui là chính'],
  ['Emily', 'mobile_legends', 'Learning Angela. Looking for patient friends'],
  ['Abdulaziz', 'mobile_legends', 'نحتاج لاعب أدغال لفريق ثابت كل خميس'],
  ['Nattapong', 'mobile_legends', 'หาเพื่อนเล่นดึกๆ แพ้ไม่เป็นไร'],
  ['Lucas', 'free_fire', 'Procuro squad calmo para ranqueada'],
  ['Arjun', 'free_fire', 'Need two for a squad, Hindi or English'],
  ['Bagas', 'free_fire', 'Squad kurang satu, siap heroik'],
  ['Mustafa', 'pubg', 'نبحث عن قناص هادئ للفريق'],
  ['Noah', 'pubg', 'Duo for early mornings'],
  ['Ximena', 'among_us', 'Noche de impostores, faltan tres'],
  ['Kenta', 'genshin', 'のんびり探索しませんか'],
  ['Bea Santos', 'stumble_guys', 'I fall a lot. Fall with me'],
];
