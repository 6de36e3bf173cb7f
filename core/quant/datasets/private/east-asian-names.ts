/** The family names that most people have, which come first: Chinese in both ways to write them, and Korean. */
const ONE_SIGN =
  '王李张張刘劉陈陳杨楊黄黃赵趙吴吳周徐孙孫马馬朱胡郭何高林罗羅郑鄭梁谢謝宋唐许許韩韓冯馮邓鄧曹彭曾肖蕭田董潘袁蔡蒋蔣余于杜叶葉程魏苏蘇吕呂丁任卢盧姚沈钟鍾姜崔谭譚陆陸范汪廖石金韦韋贾賈夏付傅方邹鄒熊白孟秦邱侯江尹薛阎閻段雷龙龍黎史陶贺賀毛郝顾顧龚龔邵万萬覃武钱錢戴严嚴莫孔向常汤湯温康施文牛樊葛邢齐齊易乔喬伍庞龐颜顏倪庄莊聂聶章鲁魯岳翟申耿关關兰蘭焦俞左柳祝' +
  '김이박최정강조윤장임한오서신권황안송전홍유고문양손배백허남심노하곽성차주우구민류나진지엄채원천방공현함변염여추소석선설마길연위표명기반'
const BEGINS_SO = new RegExp(`^(?:[${ONE_SIGN}]|欧阳|歐陽|司马|上官|诸葛)\\S{1,2}$`, 'u')

/** Japanese people have many more: these are one in four or five. */
const JAPANESE =
  /^(?:佐藤|鈴木|高橋|田中|伊藤|渡[辺邊部]|山本|中村|小林|加藤|吉田|山田|佐々木|山口|松本|井上|木村|林|斎藤|斉藤|齋藤|清水|山崎|森|池田|橋本|阿部|石川|山下|中島|石井|小川|前田|岡田|長谷川|藤田|後藤|近藤|村上|遠藤|青木|坂本|福田|太田|西村|藤井|岡本|藤原|三浦|金子|中野|中川|原田|松田|竹内|小野|田村|中山|和田|石田|森田|上田|原|内田|柴田|酒井|宮崎|横山|高木|安藤|宮本|大野|小島|谷口|工藤|今井|高田|増田|丸山|杉山|村田|大塚|新井|小山|平野|藤本|河野|上野|野口|武田|松井|千葉|菅原|岩崎|久保|木下|佐野|野村|松尾|菊地|市川)[ 　]?\S/u

const HAN_OR_HANGUL = /^[\p{Script=Han}\p{Script=Hangul}]/u
/** What only Japanese has: too many names to tell them from other words. */
const KANA = /[\p{Script=Hiragana}\p{Script=Katakana}]/u

/** Whether most Chinese or Korean answers begin as names do; null where answers have other signs. */
export function beginAsEastAsianNames(answers: readonly string[]): boolean | null {
  if (!answers.every((answer) => HAN_OR_HANGUL.test(answer) && !KANA.test(answer))) return null
  const share = (names: RegExp) =>
    answers.filter((each) => names.test(each)).length / answers.length
  const areTwoParts = share(/^\S+[ 　]\S+$/) > 0.5
  return areTwoParts || share(BEGINS_SO) >= 0.5 || share(JAPANESE) >= 0.1
}
