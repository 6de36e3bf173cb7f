/*
 * Tells whether a text begins with a person's first name. `beginsAsName` takes a whole answer,
 * brings it into plain words and looks up the first two in `FIRST_NAMES`; where neither is there,
 * it asks the transcripts' list about the one word that `firstNameIn` picks from the answer as
 * written. `beginsWithName` takes a single word with no blanks and tries its beginnings against
 * the same set. Both compare what `plainName` returns, so an entry with a capital or an accent
 * would never be found. The set is filled once, when the module loads, and nothing changes it
 * later.
 */
import { plainName } from '../../../base/text'
import { isFirstName } from '../../../reading/transcripts/names/common-names'

/**
 * Names that tell a person in small letters, without accents and behind a family's name, too, as `plainName`
 * writes them. The transcripts' list is five times as long, but holds only for a first word, written in full:
 * "Mai mult", "Anders: prijs" and "San Francisco" are nobody.
 */
const FIRST_NAMES: ReadonlySet<string> = new Set(
  `
  aaron abigail adam adrian aidan alan albert alex alexander alexandra alexis alice alicia alison
  amanda amelia amy andrea andrew angela angus anita ann anna anne annie anthony arthur ashley
  austin barbara barry ben benjamin beth betty beverly billy bob bonnie bradley brandon brenda brian
  bruce bryan caitlin cameron carl carol caroline carolyn catherine cathy charles charlie charlotte
  cheryl chloe chris christian christina christine christopher cindy clara clare colin connor craig
  crystal cynthia daniel danielle david dawn debbie deborah debra denise dennis derek diana diane
  donald donna dorothy douglas dylan edward eileen elaine eleanor elizabeth ella ellen ellie emily
  emma eric erin ethan eva evelyn fiona florence frances francis frank fred gabriel gareth gary
  gemma geoffrey george gerald gillian gloria gordon graham grace greg gregory hannah harold harry
  harriet harper heather heidi helen henry holly howard hugh hugo ian imogen irene isaac isabel
  isabella isla jack jackie jacob jacqueline jake james jamie jane janet janice jared jason jasmine
  jean jeff jeffrey jennifer jenny jeremy jerry jesse jessica jill jim joan joanna joanne joe joel
  john johnny jonathan jordan joseph josh joshua joyce juan judith judy julia julian julie justin
  karen karl kate katherine kathleen kathryn kathy katie kayla keith kelly ken kenneth kerry kevin
  kim kimberly kirsty kyle larry laura lauren lawrence leah lee leo leonard leslie lewis liam linda
  lisa logan lori louis louise lucas lucy luke lynn madison malcolm marcus margaret maria marie
  marilyn mark martha martin mary mason matt matthew maureen max megan melanie melissa mia michael
  michelle mike mohammed molly monica nancy natalie natasha nathan neil nicholas nick nicola nicole
  nigel noah noel nora oliver olivia oscar owen pamela patricia patrick paul paula peggy peter
  philip phil phillip phyllis poppy rachel ralph randy raymond rebecca richard rob robert robin
  roger ronald rose rosie roy ruby russell ruth ryan sally sam samantha samuel sandra sara sarah
  scott sean sebastian sharon shawn sheila shirley simon siobhan sophia sophie stacy stanley stella
  stephanie stephen steve steven stuart sue susan suzanne sylvia tara taylor teresa terry thomas
  tiffany tim timothy tina toby todd tom tony tracy travis trevor tyler valerie vanessa vera
  veronica victor victoria vincent virginia walter wayne wendy will william zachary zoe

  achim alina andreas anette angelika anja anke annett annette antje anton armin arne astrid axel
  bastian beate bernd bernhard bettina birgit birte bjorn brigitte britta burkhard carina carla
  carsten christa christel christiane christoph claudia clemens cornelia dagmar detlef dieter dirk
  doris dominik edith elena elias elisabeth elke emil emilia erich erika ernst esther fabian felix
  finn florian franz franziska friederike friedrich fritz gabi gabriele georg gerd gerhard gertrud
  gisela gudrun gunter gunther hanna hannelore hannes hans harald hartmut heike heiko heiner heinrich
  heinz helga helmut hendrik henrik herbert hermann hildegard holger horst ida ilse ina ines inge
  ingo ingrid irina iris isabelle jakob jan jana janina jannik jens jochen joachim johanna johannes
  jonas jorg josef juergen julius jurgen jutta kai karin karla karsten katharina kathrin katja katrin
  kerstin kirsten klara klaus konrad konstantin kristin kurt lars lara laurin lea lena leni leon
  leonie lina linus lorenz lotte ludwig luis luisa lukas lutz maik maike manfred manuela marcel
  marco margit marina mario marion markus marlene marlies martina mathias mathilda matthias maximilian
  michaela mila mirko miriam monika moritz nadine nadja nele niklas nils norbert olaf ole paulina
  petra pia rainer ralf ramona reiner reinhard renate rene rita roland rolf rosa rosemarie rudi
  rudolf rudiger sabine sabrina sandy sascha selina sibylle siegfried sigrid silke silvia simone
  sina sonja soren stefan stefanie steffen susanne svea sven svenja swen tanja thorsten thea theo
  theresa thilo till tilo tobias torben torsten udo ulf uli ulrich ulrike ursula ute uwe veronika
  viktoria volker waltraud werner wilhelm wolfgang yannick yvonne

  adele agathe agnes aime alain alexandre amandine amelie anais ange antoine arnaud audrey aurelie
  aurelien axelle bastien beatrice benedicte benoit bernadette bernard bertrand brigitte bruno
  camille candice carine cecile cedric celine chantal christelle christophe claire claude clement
  clementine colette corinne cyril damien daniele delphine didier dominique edouard elise elodie
  eloise emilie emmanuel emmanuelle enzo estelle etienne eugenie evelyne fabien fabienne fabrice
  fanny fatou florent francine franck francois francoise frederic frederique gael gaelle gaetan
  genevieve gerard gilbert gilles ginette guillaume guy gwenaelle helene henri herve hubert isabelle
  jacques jeanne jeannine jeremie jerome jocelyne joel josiane jules julien juliette karine laetitia
  laurence laurent leila lilou loic lola louane lucie lucien lucienne ludovic lydie madeleine mael
  maelle magali manon marc marcel marguerite marianne marielle marine martine mathieu mathilde
  maurice maxime melodie michel michele mireille morgane muriel mylene nadege nathalie nicolas
  noemie oceane odette odile olivier ophelie pascal pascale patrice pauline philippe pierre quentin
  raphael raymonde regine regis remi remy renaud romain sandrine serge severine solange solene
  stephane sylvain sylvie theophile thibault thibaut thierry valentin valentine valerie veronique
  victoire violette virginie vivien xavier yann yannick yves yvette

  abdul abdullah adriana agnieszka ahmed ahmet aisha alejandro alessandro alexandru ali alvaro amal
  amina amir amit ana anita anil anna antonio arjun ayse aysegul beata bilal carlos carmen
  cem chiara cristina dariusz deepak deniz diego dimitri dmitri ebru ekaterina elif emre enrique
  erik esra ewa fatih fatima fatma fernando francesca francesco giovanni giulia giuseppe gonzalo
  grzegorz guillermo gustavo hakan hamza hasan hassan huseyin ibrahim igor ivan jaime javier jesus
  joanna joao jorge jose juan karim katarzyna khadija khalid krzysztof lucia luca luigi magdalena
  malgorzata manuel marcin marek mariam marta matteo mehmet mei mercedes miguel mohamed mohammad
  muhammad murat mustafa natalia nikhil nikolai nour olga omar osman pablo paolo pavel pawel pedro
  piotr pilar priya rafael rahul raj rajesh ramon ravi ricardo roberto rocio rohan sakura salma
  samir sanjay santiago selin sergei sergio sofia stanislaw svetlana tatiana tomasz tomas vijay
  vladimir wei xiao yasmin ying youssef yuki yusuf zainab zeynep zofia

  adem aleyna asli aslihan ayca aylin aysel berk berkay betul burak burcu busra cagla caner cansu
  ceren cigdem damla derya dilek duygu ecem emine emir engin erdem eren erhan esma eylul fadime
  ferhat filiz furkan gamze gizem gokhan gulay gulsen hacer halil hande hatice havva hulya ilker
  irem isik ismail kaan kemal kerem kubra levent leyla melek melike melis meltem mert merve meryem
  mesut nazli nuray nurcan oguz oguzhan okan onur orhan ozge ozlem ramazan recep ruya salih sebnem
  seda sedat selcuk selma semra serkan sevgi sibel sinem songul sule suleyman tarik tolga tugba
  tugce tuncay turgut ufuk ugur umit umut volkan yasin yavuz yeliz yigit yildiz

  aase alma anneli arvid bengt berit bjarne britt ebba egil einar eino eira eirik elin ellinor elsa
  frida frode geir goran greta gunilla gunn gunnar hakon hanne hedda helle hilde hjalmar ingeborg
  inger ingvild jarl jesper johan jonna jorgen kajsa kalle kari karolina kasper kirsti kjell klas
  knut kristian kristoffer lasse lennart linn linnea mads magnus maja malin mette mikkel mikko
  morten nanna niels oddvar olof oskar osten ottilie pekka pernille pontus ragnar ragnhild rasmus
  rikke signe sigurd silje stine sunniva svante synnove terje tiina timo tore torunn tove trine
  trond trygve tuomas tuula ulla unni vidar viggo vilma yngve

  adela aleksander aleksandra alena alicja andrej andrzej aneta anezka antonin arkadiusz artur
  barbora bartosz blanka bogdan bogumila boguslaw bohumil bozena bozidar branislav cecylia czeslaw
  damian danuta dawid dominika dusan edyta eliska eugeniusz filip frantisek gabriela genowefa
  grazyna halina hana hanka henryk hynek irena ivana iveta iwona izabela jacek jadwiga jakub janusz
  jarmila jaromir jaroslav jaroslaw jedrzej jerzy jindrich jiri jitka jolanta jozef justyna kamil
  kamila karel karol kazimierz kinga klaudia krystof krystyna krzystof ladislav lenka leszek libor
  libuse lubomir lucyna lukasz maciej marcela marian marketa marzena matej mateusz michal mikolaj
  milada milan milena milos miloslav mirka miroslav miroslaw oldrich ondrej patrik patryk pavla
  pavlina petr premysl przemyslaw radek radim radka radoslaw renata ryszard sarka simona slawomir
  stanislav stepan sylwia szymon tadeusz tereza urszula vaclav vendula viera vitezslav vladislav
  vlasta vojtech waldemar wanda wieslaw wieslawa wiktoria witold wladyslaw wlodzimierz wojciech
  zaneta zbigniew zbynek zbysek zdenek zdenka zdzislaw zenon zofie zuzana zuzanna zygmunt
  `
    .trim()
    .split(/\s+/),
)

/** Letters that are no others with a mark. */
const LETTERS: Readonly<Record<string, string>> = { ı: 'i', ł: 'l', ø: 'o', đ: 'd', æ: 'a' }

/** Words that are no name where another one follows that begins small: `mia sorella`, `per mia figlia`, `will do` */
const WORD =
  /(?<!\p{L})(?:[Mm]ia|[Ww]ill|[Mm]ark|[Ss]ue|[Rr]ob|[Ff]rank|[Gg]race|[Rr]os[ea]|[Ee]rnst|[Ll]inda|[Ii]sla|[Dd]awn|[Tt]ill) \p{Ll}|^[Mm]ax\.? ?\d/u

/** `Renzo` of `Renzo Rossi` and of `Rossi, Renzo`; the second word of "San Francisco" is a name, too. */
function firstNameIn(answer: string): string {
  // A digit counts here only at the start or behind something that is neither letter nor digit, so
  // `Anna Schmidt2` goes on while `Anna, 34` stops. The empty string closes only the way over the
  // transcripts' list: the lookup in `FIRST_NAMES` doesn't pass through this function.
  if (/(?:^|[^\p{L}\d])\d/u.test(answer)) return '' // "Mai mult de 5 ani" is Romanian for more than five years.
  // Without a comma there is one part, and `first` falls back to it: `Renzo Rossi` stays whole.
  // `Rossi, Renzo` gives `Renzo`, and whatever follows a second comma is dropped. The fallback
  // holds only for a part that is not there, so `Rossi,` leaves `first` empty and the function
  // returns an empty string.
  const [last = '', first = last] = answer.split(/[,،]\s*/)
  // The word must end with the text, a blank, a full stop or a hyphen: `Jean-Pierre` gives `Jean`,
  // but `Anders: prijs` gives nothing, because a colon follows. Without the lookahead, `Anders`
  // would be taken for a name there. Capitals and accents stay, since the transcripts' list is
  // asked about the word as it was written.
  return /^[\p{L}\p{M}]+(?=$|[\s.-])/u.exec(first)?.[0] ?? ''
}

/** `Ana`, `jean-pierre`, `Mary Ann Lee`, `Lee, Mary Ann`, `Łukasz` */
export function beginsAsName(answer: string): boolean {
  // Only the first 60 characters are read, as an open answer may be very long; the limits on words
  // below count within this piece, too. The letters are replaced before `plainName` because taking
  // marks away doesn't turn them into plain ones: `Łukasz` becomes `lukasz`, which is in the set.
  // The pattern ignores case and the key is made small, so each sign that it finds has an entry in
  // `LETTERS`.
  const written = answer.slice(0, 60).replace(/[ıłøđæ]/gi, (sign) => LETTERS[sign.toLowerCase()]!)
  // The hyphen parts the words, so `jean-pierre` counts as two. Two are looked up because the
  // family's name may come first: `Schmidt, Anna` is found by its second word. More than five
  // words, counted by blanks or by hyphens, are taken for a sentence and not a name. `WORD`
  // overrules both lists and reads the whole answer, not just the piece: `will do` is refused
  // although `will` is in the set, while `Will Smith` passes, as a capital follows.
  const words = plainName(written).split('-')
  return (
    !WORD.test(answer) &&
    written.split(/\s+/).length <= 5 &&
    words.length <= 5 &&
    (words.slice(0, 2).some((word) => FIRST_NAMES.has(word)) ||
      isFirstName(firstNameIn(answer.slice(0, 60))))
  )
}

/**
 * Taken from the set, so that a longer name added to the list is found without a change here. It
 * is 11 now, as in `christopher`, which keeps `beginsWithName` to nine lookups at most, from three
 * letters to eleven, however long the word is.
 */
const LONGEST = Math.max(...[...FIRST_NAMES].map((name) => name.length))

/** `annaschmidt`, as in the address of her own site */
export function beginsWithName(word: string): boolean {
  // The word must be in the same form as the entries before it is cut, since the lengths below
  // count the letters of the plain form and not of what was given.
  const plain = plainName(word)
  // Shorter beginnings come first, and the first hit ends the search: `priyasharma` fails with
  // `pri` and `priy` and is found with `priya`. What follows the name is not looked at, so every
  // short entry added to `FIRST_NAMES` also claims all words that begin with it, as `mark` does
  // with `marketing`. Names of one or two letters would never be tried. The smaller of both limits
  // keeps a short word from being looked up again and again at its full length.
  for (let end = 3; end <= Math.min(LONGEST, plain.length); end++)
    if (FIRST_NAMES.has(plain.slice(0, end))) return true
  // Also the answer for words of fewer than three plain letters and for an empty one, where the
  // loop doesn't run at all. `isOfPeople` in `page-links` then goes on to the next part of the
  // host.
  return false
}
