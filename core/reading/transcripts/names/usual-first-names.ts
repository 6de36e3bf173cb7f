/**
 * What people are often called where most researchers' interviews are from. "Wouter: …" and "Excel: …" are
 * written alike: where somebody speaks once, only this tells. Names that are also words in everyday use,
 * such as Rose, Max and Deniz, would tell nothing, and aren't here. A survey's `first-names.ts` has them, as
 * there a whole column tells.
 */
export const USUAL_FIRST_NAMES = [
  // English
  `James John Robert Michael William David Richard Joseph Thomas Charles Daniel Matthew Anthony
  Steven Paul Andrew Joshua Kenneth Kevin Brian George Timothy Ronald Edward Jason Jeffrey Ryan
  Jacob Gary Nicholas Eric Jonathan Stephen Larry Justin Scott Brandon Benjamin Samuel Gregory
  Alexander Patrick Jack Dennis Tyler Aaron Adam Nathan Henry Douglas Zachary Peter Kyle Noah
  Ethan Jeremy Walter Christian Keith Roger Sean Gerald Carl Harold Dylan Arthur Lawrence Jesse
  Bryan Bruce Gabriel Logan Alan Albert Elijah Wayne Randy Vincent Liam Louis Bobby Johnny
  Bradley Oliver Callum Connor Harry Charlie Oscar Leo Alfie Theo Archie Ben Tom Tim Jim Joe
  Mike Steve Dave Chris Nick Greg Jeff Matt Sam Alex Andy Tony Ian Neil Stuart Graham Nigel
  Simon Gavin Colin Craig Declan Rory Hamish Angus Ewan Owen Rhys Gareth Mohammed Muhammad Mary
  Patricia Jennifer Elizabeth Barbara Susan Jessica Sarah Karen Lisa Nancy Betty Sandra Margaret
  Ashley Kimberly Emily Donna Michelle Carol Amanda Melissa Deborah Stephanie Rebecca Sharon
  Laura Cynthia Dorothy Amy Kathleen Angela Shirley Emma Brenda Pamela Nicole Anna Samantha
  Katherine Christine Helen Debra Rachel Carolyn Janet Maria Catherine Heather Diane Olivia
  Julie Joyce Victoria Ruth Lauren Kelly Christina Joan Evelyn Judith Andrea Hannah Megan Cheryl
  Jacqueline Martha Teresa Gloria Sara Janice Ann Kathryn Abigail Sophia Frances Jean Alice Judy
  Isabella Julia Denise Danielle Marilyn Beverly Charlotte Natalie Theresa Diana Brittany Doris
  Kayla Alexis Lori Marie Chloe Lucy Ellie Isla Freya Zoe Molly Beth Kate Katie Jane Jenny Liz
  Becky Debbie Sally Fiona Claire Gemma Kirsty Eilidh Siobhan Niamh Aoife Ciara Sinead Nia Naomi
  Josephine Marguerite Miriam Eleanor Eleanora Harriet Ethel Mabel Agnes Winifred Gladys Vera
  Sylvia Phyllis Maureen Sheila Eileen Audrey Jill Gillian Hilary Wendy Tracy Tracey Lynn Lynne
  Gail Yvonne Leah Tessa Imogen Phoebe Matilda Georgina Rosie Millie Evie Lola Maisie Nora Norah
  Bridget Maeve Orla Grainne Bronwen Cerys Carys Kit Angharad Morag Mhairi Shauna Tanya Tamara
  Tina Tara Stacy Stacey Robyn Rhonda Roxanne Sabrina Selena Tiffany Latoya Keisha Malik Jamal
  Tyrone Darnell Andre Marcus Curtis Derek Derrick Clive Clifford Cedric Cecil Barry Brett
  Brendan Byron Calvin Clarence Clayton Damian Damon Darren Desmond Duncan Dwight Earl Edgar
  Edmund Edwin Elliot Elliott Ernest Eugene Fergus Floyd Francis Fraser Fred Frederick Gilbert
  Glenn Gordon Harvey Herbert Hugh Humphrey Irving Isaac Ivor Jared Jarvis Jerome Joel Keiran
  Kieran Kirk Lee Leonard Leroy Leslie Lester Lewis Lloyd Lionel Luke Malcolm Marvin Maurice
  Melvin Milton Mitchell Morris Murray Myles Nathaniel Norman Ollie Oswald Percy Phil
  Philip Phillip Ralph Raymond Reginald Rodney Ross Roy Rupert Russell Seth Shane Shaun Sidney
  Spencer Stanley Stewart Ted Terence Theodore Toby Todd Tristan Trevor Vernon Victor Warren
  Wesley Wilfred Zach`,

  // German
  `Andreas Stefan Matthias Jürgen Klaus Wolfgang Uwe Dieter Bernd Manfred Günter Günther Helmut
  Horst Werner Karl Heinz Hans Gerhard Rolf Holger Torsten Thorsten Dirk Jens Jörg Sven Kai
  Markus Martin Christoph Sebastian Tobias Florian Felix Lukas Jonas Leon Luca Finn Elias Jan
  Niklas Moritz Fabian Dominik Philipp Marcel Ralf Rainer Reiner Axel Olaf Volker Detlef Hartmut
  Siegfried Friedrich Wilhelm Konrad Johannes Jakob Julian Malte Jannik Jannis Henrik Hannes
  Lasse Thilo Till Ulrich Norbert Udo Ingo Heiko Heinrich Sabine Susanne Petra Monika Claudia
  Birgit Karin Ursula Renate Helga Gisela Ingrid Christa Brigitte Gabriele Angelika Heike
  Martina Silke Anja Katja Tanja Stefanie Melanie Kathrin Katrin Nadine Lena Lea Mia Emilia
  Johanna Frieda Greta Svenja Jana Merle Wiebke Antje Anke Ulrike Ute Elke Inge Hildegard Gerda
  Erika Edith Irmgard Franziska Magdalena Veronika Annika Maike Meike Imke Britta Kerstin Gudrun
  Heidi Beate Dagmar Katharina Marlene Leonie Luisa Pia Ronja Jule Falk Vinzenz Elvira Lidia
  Ottilie Hedwig Herta Hertha Frida Wilhelmine Adelheid Anneliese Rosemarie Margarete Margot
  Margit Roswitha Waltraud Gertrud Gerlinde Sieglinde Sigrid Hannelore Marianne Luise Lieselotte
  Christiane Cornelia Constanze Corinna Carola Carolin Caroline Dorothea Dorothee Eleonore
  Elisabeth Friederike Gesa Gundula Helene Henriette Henrike Hilde Ilse Inga Inka Irina Isabell
  Isolde Jasmin Juliane Jutta Kristin Liselotte Lore Mareike Margret Maren Marlies Mathilda
  Mechthild Nele Nina Ottmar Regina Regine Rosa Selma Sibylle Sonja Stella Swantje Tabea Thea
  Ursel Uta Valerie Viola Viktoria Adalbert Albrecht Alfons Alfred Anselm Anton Armin Arno
  Benedikt Benno Bernhard Bertram Bodo Boris Burkhard Carsten Karsten Clemens Cornelius Diethelm
  Dietmar Dietrich Eberhard Eckart Eckhard Eduard Egon Erich Erwin Eugen Ewald Ferdinand Franz
  Fridolin Fritz Georg Gero Gerd Gottfried Gregor Guido Hagen Harald Hartwig Heiner Hermann
  Hubert Ignaz Ivo Joachim Jochen Johann Justus Kaspar Kilian Kurt Leonhard Leopold Lorenz Lothar
  Ludwig Lutz Marius Matthäus Maximilian Meinhard Mirko Nico Otto Otmar Peer Quirin Raimund
  Reinhard Reinhold Rudi Rudolf Rüdiger Severin Sönke Steffen Theodor Tilman Titus Ulf Ulli Urs
  Valentin Veit Waldemar Walther Wilfried Willi Winfried Wolf Wolfram Xaver`,

  // Dutch
  `Piet Kees Henk Johan Hendrik Willem Pieter Gerrit Cornelis Sander Jeroen Maarten Martijn
  Wouter Bram Daan Lucas Levi Luuk Thijs Lars Milan Ruben Joost Joris Koen Niels Rik Ruud Wim
  Arjen Jaap Frans Bart Sjoerd Tjeerd Stijn Dries Geert Marc Luc Mohamed Youssef Anneke Marieke
  Marijke Annemarie Saskia Esther Mirjam Sanne Lotte Fleur Femke Maud Noor Roos Eva Lieke Tess
  Sophie Ellen Els Ria Truus Corrie Wilma Monique Ineke Joke Willemijn Hanneke Janneke Loes
  Nienke Merel Iris Jolanda Arie Bas Bert Boudewijn Casper Coen Diederik Eelco Egbert Emiel
  Evert Floris Folkert Freek Gijs Guus Hein Herman Huub Jacco Jasper Jelle Jelmer Jochem Jos
  Jurriaan Klaas Laurens Leendert Lodewijk Marinus Mattijs Maurits Menno Michiel Pim Reinier
  Remco Rens Rob Roel Rogier Siem Tijn Tijmen Twan Wessel Yannick Aafke Anouk Annelies
  Babette Carolien Cora Dineke Dorien Elly Fenna Frederieke Geertje Greet Griet Hendrika Hetty
  Isa Jantien Jip Kim Liesbeth Linda Lisanne Lonneke Maaike Maartje Machteld Margriet
  Marga Margreet Marjan Marleen Mieke Mila Myrthe Neeltje Nelleke Petronella Pleun Renske
  Rianne Roosmarijn Sietske Suzanne Tineke Titia Trudy Veerle Wietske`,

  // French
  `Pierre Michel André Philippe René Alain Bernard Jacques Gérard Roland Christophe Laurent
  Nicolas Thierry Frédéric Sébastien Olivier Pascal Éric Julien Guillaume Antoine Alexandre
  Maxime Mathieu Matthieu Benoît Romain Clément Hugo Raphaël Jules Théo Léo Étienne Émile
  François Yves Yann Loïc Gaël Bastien Quentin Baptiste Corentin Rémi Xavier Mathis Karim Mehdi
  Mamadou Nathalie Isabelle Sylvie Françoise Valérie Sandrine Stéphanie Véronique Céline Chantal
  Martine Anne Aurélie Émilie Camille Léa Manon Chloé Jade Louise Inès Lina Zoé Juliette
  Mathilde Pauline Élodie Laetitia Hélène Agnès Odile Colette Simone Yvette Solange Delphine
  Virginie Corinne Laure Lucie Élise Margaux Clémence Anaïs Maëlle Noémie Fatima Aïcha Aminata
  Fatou Amélie Geneviève Joséphine Adèle Adrien Agathe Alphonse Amandine Amaury Ambre Anaëlle
  Andréa Annick Annie Apolline Ariane Armand Arnaud Aubin Augustin Axelle Basile Béatrice
  Bérénice Bertrand Blaise Blandine Capucine Cécile Cédric Célestin Clara Claude Claudine
  Clotilde Cyril Cyrille Damien Denis Didier Dominique Dorothée Édith Édouard Eliott Éliane
  Élisabeth Eloïse Héloïse Emmanuel Emmanuelle Ernestine Estelle Étiennette Eugène Eugénie
  Eulalie Évelyne Fabien Fabienne Fabrice Félix Fernand Flavie Florent Francine Franck Gaëlle
  Gaspard Gaston Georges Germaine Ghislaine Gilles Ginette Grégoire Grégory Guy Gwenaëlle
  Gwendoline Hector Henri Hervé Honorine Huguette Irène Jacky Jeanne Jeannine Jérémy Jérôme Joël
  Joëlle Jocelyne Josette Josiane Justine Kévin Laurence Laurie Lazare Léon Léonie Léopold Lilian
  Liliane Lise Loïs Louane Lucette Lucien Lucienne Ludivine Ludovic Madeleine Maëva Magali
  Marcelle Marcelline Marielle Marin Marjorie Marthe Maryse Mathias Mélanie Mélissa Mercédès
  Micheline Mireille Morgane Muriel Myriam Nadège Natacha Nino Noé Noëlle Océane Octave Paulette
  Perrine Raymonde Régine Régis Renaud Robin Romane Rosalie Roxane Salomé Ségolène Serge Séverine
  Solène Sonia Soizic Suzette Sylvain Sylviane Tanguy Thaïs Théodore Théophile Thérèse Tiphaine
  Ugo Ursule Valentine Victorine Viviane Yolande Yvan Yvon`,

  // Spanish, Catalan, Basque and Galician
  `José Antonio Juan Manuel Francisco Javier Carlos Miguel Jesús Alejandro Pedro Fernando Luis
  Pablo Sergio Jorge Alberto Álvaro Diego Adrián Raúl Iván Enrique Ramón Vicente Andrés Óscar
  Joaquín Santiago Eduardo Víctor Roberto Jaime Ignacio Rafael Mario Rubén Ángel Ricardo
  Salvador Julio Emilio Gonzalo Guillermo Felipe Tomás Agustín Mateo Martín Nicolás Héctor
  Rodrigo Esteban Mauricio Gustavo Arturo Alfonso Jordi Pau Oriol Josep Lluís Iker Mikel Jon
  Unai Aitor Xoán Brais María Carmen Josefa Isabel Ana Francisca Antonia Cristina Marta Lucía
  Elena Raquel Paula Beatriz Rosario Juana Manuela Encarnación Silvia Irene Montserrat Sofía
  Valeria Daniela Alejandra Gabriela Mariana Camila Valentina Guadalupe Verónica Leticia Adriana
  Mónica Yolanda Susana Margarita Inés Noelia Lorena Núria Laia Mireia Ainhoa Nerea Leire Amaia
  Itziar Sabela Uxía Amparo Begoña Ximena Jimena Fernanda Carolina Natalia Adela Adolfo Agustina
  Aitana Alfredo Alicia Almudena Alonso Amalia Amelia Anabel Aníbal Anselmo Araceli Ariadna
  Armando Arnau Aurelio Baltasar Bárbara Bartolomé Basilio Belén Benito Bernardo Berta Braulio
  Carlota Carmelo Casandra Catalina Cayetano Cecilia César Clemente Conchita Constanza Cristóbal
  Dani Darío Débora Delia Dorotea Edmundo Elías Eloísa Eloy Emiliano Enriqueta Ernesto Estefanía
  Estela Ester Eugenia Eugenio Eulalia Eusebio Fabián Fabiola Fátima Felisa Fermín Fidel Flora
  Florencio Froilán Gema Gerardo Germán Gilberto Graciela Gregorio Griselda Heriberto Hilario
  Horacio Hortensia Humberto Iago Iciar Ildefonso Inmaculada Iñaki Íñigo Isidro Ismael Jacinto
  Javi Jenaro Jerónimo Jesica Jonás Josefina Josué Julián Justina Karina Lara Lázaro Leandro
  Liliana Lope Lourdes Macarena Maite Malena Manolo Marcela Marcelino Marcial Mariano Marina
  Marisa Marisol Matías Maximino Melchor Melisa Micaela Moisés Narciso Natividad Neus Noa Octavio
  Ofelia Olga Orlando Osvaldo Paco Pascual Pastora Patricio Paulina Pepe Pepa Perla Piedad
  Plácido Quique Quintín Ramiro Ramona Raimundo Rebeca Reinaldo Rocío Rogelio Román Romina Roque
  Rosalía Rosaura Roxana Rufino Sabina Santi Saúl Sebastián Sergi Severino Silvestre Simón Tadeo
  Tania Tatiana Teodoro Tere Tobías Toni Uriel Úrsula Valentín Vanesa Vicenta Virginia Viviana
  Wilfredo Zaida`,

  // Portuguese
  `João António Paulo Luiz Luís Marcos Filipe Tiago Thiago Bruno Rui Nuno Vasco Duarte Gonçalo
  Diogo Afonso Henrique Guilherme Leonardo Matheus Mateus Caio Vinícius Fábio Marcelo Sérgio
  Hélder Joaquim Inácio Antônia Juliana Márcia Patrícia Aline Bruna Jéssica Letícia Júlia Luciana
  Vanessa Larissa Inês Catarina Joana Matilde Leonor Margarida Sofia Mafalda Helena Rita Cláudia
  Sílvia Célia Lurdes Luana Thaís Renata Rosana`,

  // Italian
  `Giuseppe Giovanni Luigi Francesco Angelo Vincenzo Pietro Salvatore Carlo Franco Domenico
  Paolo Michele Giorgio Aldo Luciano Marco Alessandro Stefano Davide Matteo Lorenzo Federico
  Fabio Massimo Riccardo Tommaso Edoardo Mattia Nicola Giacomo Filippo Daniele Claudio Renzo
  Enzo Emanuele Giuseppina Giovanna Lucia Carmela Caterina Francesca Antonietta Carla Concetta
  Margherita Franca Paola Giulia Chiara Alessia Elisa Federica Giorgia Ginevra Beatrice Ludovica
  Ilaria Roberta Patrizia Simona Monica Stefania Michela Serena Arianna Camilla Noemi Fabiana
  Gennaro Abramo Achille Ada Adalberto Adele Adriano Agata Agostino Alberta Alda Alessandra
  Alessio Alfio Amedeo Amerigo Andreina Annalisa Annamaria Antonella Antonino Arcangelo Assunta
  Attilio Augusta Augusto Aurelia Baldassarre Bartolomeo Battista Benedetta Benedetto Beppe Bice
  Brigida Brunella Calogero Camillo Carlotta Carmine Catia Celeste Cesare Cinzia Ciro Clelia
  Corrado Cosimo Cristiano Dante Daria Dario Debora Dina Dino Donatella Donato Dora
  Doriana Edda Edgardo Egidio Elda Eleonora Elia Eliana Elio Elisabetta Emanuela Enrica Enrico
  Ermanno Ettore Ezio Fabrizia Fabrizio Fausta Fausto Ferdinando Fiammetta Fiorella Fiorenza
  Flavia Flavio Fortunato Fulvia Fulvio Gabriella Gaetana Gaetano Gaia Gaspare Gastone Germana
  Giacinto Giada Gianfranco Gianluca Gianluigi Gianmarco Gianna Gianni Gianpaolo Gigi Gilda Gina
  Gino Gioele Giordano Giorgina Giosuè Gisella Giuliana Giuliano Giulio Giusi Giusy Goffredo
  Graziella Guglielmo Iacopo Ignazio Immacolata Ines Iolanda Isidoro Italo Ivano Jacopo Letizia
  Lia Liana Lino Livia Livio Loredana Loretta Loriana Lucio Lucrezia Luigia Maddalena Manlio
  Marcella Marcello Mariangela Marianna Marino Maristella Martino Maura Maurizio Mauro Milena
  Mimmo Mirella Moira Natalina Nazzareno Nello Nerina Nicolò Niccolò Nicoletta Nunzia Nunzio
  Oliviero Onofrio Oreste Ornella Orsola Ottavia Ottavio Palmira Palmiro Paride Pasquale
  Pasqualina Peppe Piera Piero Pierluigi Pierpaolo Pina Priscilla Rachele Raffaele Raffaella
  Raimondo Raul Remo Renato Rinaldo Rino Rocco Rodolfo Romeo Romolo Rosalba Rosalia Rosanna
  Rosaria Rosetta Rosina Rossana Rossella Ruggero Samanta Samuele Sandro Santina Saverio
  Sebastiano Selene Silvana Silvano Silvestro Silvio Simonetta Susanna Tancredi Tecla Tiziana
  Tiziano Tosca Tullio Ubaldo Umberto Valerio Veronica Virgilio Vito Vittorio Wanda Zaira Zeno`,

  // Swedish, Danish, Norwegian, Icelandic and Finnish
  `Mikael Anders Erik Fredrik Bengt Mats Bo Göran Åke Björn Gustav Gustaf Oskar Emil Viktor
  Linus Nils Olof Olle Kjell Leif Håkan Magnus Søren Jørgen Jesper Rasmus Mads Mikkel Kasper
  Frederik Morten Ole Poul Svend Aage Knud Bjarne Kristian Bjørn Kjetil Geir Terje Svein Arne
  Knut Øyvind Trond Torbjørn Aksel Sindre Håvard Eirik Magnar Eivind Jón Sigurður Guðmundur
  Gunnar Ólafur Einar Kristján Matti Timo Juha Kari Mikko Antti Jari Pekka Jukka Markku Heikki
  Ville Janne Sami Eero Olli Lauri Tuomas Juhani Tapio Eino Väinö Onni Kristina Malin Linnea
  Ebba Elsa Astrid Signe Alva Ella Maja Klara Gunilla Birgitta Margareta Ulla Åsa Kirsten Mette
  Hanne Helle Lene Gitte Tine Trine Freja Sofie Laerke Lærke Bodil Inger Ragnhild Solveig Marit
  Randi Berit Liv Ingebjørg Silje Ingvild Guðrún Sigríður Kristín Margrét Katrín Ásta Aino
  Anneli Riitta Ritva Tuula Pirjo Päivi Marja Sari Tiina Minna Hanna Venla Helmi Eeva Liisa
  Leena Kaisa Torbjörn Folke Agneta Albin Algot Allan Arvid Barbro Berndt Bertil Birger Bosse
  Britt Carina Charlotta Christer Conny Curt Dag Dagny Ebbe Edvin Egil Ellinor Emelie Esbjörn
  Evelina Filippa Fredrika Gert Gunborg Gunnel Gunvor Gustava Hampus Hedda Hedi Hedvig Helge Hilda
  Hilma Hjalmar Ingegerd Ingemar Ingela Ingmar Ingvar Isak Ivar Jerker Joakim Jonna Josefin Kaj
  Kent Lennart Lisbeth Lotta Lova Ludvig Majken Marika Mattias Melker Moa Mona Märta Nanna Noel
  Ove Patrik Pelle Pernilla Pontus Ragnar Rebecka Rickard Rune Sanna Siv Sixten Staffan Stellan
  Stig Stina Sture Svante Sverker Tage Teodor Tilda Tilde Tora Tore Tove Tuva Tyra Ulrika
  Valdemar Vendela Viggo Vilhelm Yngve Östen Anker Arnold Asger Asta Benedikte Birthe Claus
  Dorte Dorthe Ejnar Elin Emilie Erling Esben Flemming Gorm Grethe Gunhild Gurli Jeppe Jette
  Jytte Kirstine Kristoffer Mogens Magnhild Merete Nikolaj Oluf Palle Peder Pernille Preben
  Rikke Sofus Thorkild Thorvald Troels Vagn Vibeke Villads Amund Anniken Asbjørn Audun Aud Bente
  Bjørg Borghild Brage Edvard Eldbjørg Espen Frode Gjertrud Grete Gro Guri Gunn Halvard Halvor
  Hege Henning Herdis Hild Iselin Jarle Jorunn Jostein Kjersti Kolbjørn Kristine Lillian Linn
  Magne Margunn Oddvar Oddbjørn Oddny Oddrun Olav Oline Oddmund Pål Petter Reidar Reidun   Roald Sigmund Sigurd Sissel Snorre Solfrid Steinar Stian Sverre Synnøve Tarjei Thorbjørn   Torstein Tormod Toril Torill Trygve Turid Unni Vegard Veslemøy Vidar Yngvar Wenche Åsmund
  Åshild Aleksi Annikki Anssi Arto Asko Aulis Elina Esa Hannele Hannu Harri Hilkka Iida Ilkka
  Ilmari Inkeri Irja Irma Ismo Jaakko Jaana Jarmo Joni Jorma Jouni Juho Jussi Jyrki Kaarina Kalle
  Kalevi Kirsi Kirsti Kyllikki Marjatta Martti Merja Mervi Mika Minttu Niina Niko Oskari Outi
  Petri Pertti Pirkko Raija Raimo Reijo Reino Risto Saija Samuli Santeri Seija Seppo Sinikka
  Sirpa Sirkka Soili Taina Tapani Tarja Teemu Tero Terttu Terhi Toivo Tomi Tuija Tuomo Tuulikki
  Urho Unto Vappu Veikko Vesa Viivi Vilho Yrjö`,

  // Polish, Czech, Slovak, Slovenian, Croatian, Bosnian and Serbian
  `Piotr Krzysztof Andrzej Tomasz Paweł Michał Marcin Jakub Stanisław Marek Łukasz Grzegorz
  Mateusz Wojciech Mariusz Dariusz Zbigniew Jerzy Maciej Rafał Kamil Jacek Ryszard Sławomir
  Kazimierz Antoni Szymon Filip Bartosz Dawid Katarzyna Małgorzata Agnieszka Ewa Krystyna
  Elżbieta Joanna Aleksandra Zofia Danuta Karolina Beata Dorota Janina Jadwiga Alicja Iwona
  Halina Zuzanna Jiří Petr Josef Pavel Tomáš Jaroslav Miroslav Zdeněk Václav Michal František
  Karel Lukáš Ondřej Vojtěch Matěj Radek Stanislav Vladimír Ján Jozef Štefan Juraj Marián Hana
  Lenka Kateřina Věra Alena Jaroslava Tereza Jitka Ivana Markéta Zuzana Eliška Barbora Adéla
  Zdeňka Ludmila Mária Katarína Janez Franc Andrej Matej Marko Luka Ivan Ante Josip Tomislav
  Željko Stjepan Zoran Dragan Nikola Miloš Jovan Aleksandar Nenad Goran Igor Dejan Bojan Marija
  Mojca Nataša Mirjana Jelena Milica Dragana Snežana Jasmina Amra Emina Tjaša Sanja Lejla Grażyna Kasia
  Adrian Adrianna Aleksander Anastazja Aneta Antonina Arkadiusz Artur Beniamin Bernadeta Błażej
  Bogumił Bogumiła Bogusław Bogusława Bolesław Borys Bożena Bronisław Bronisława Cecylia Celina
  Cezary Czesław Czesława Dominika Edyta Eliza Eryk Eugeniusz Ewelina Felicja Franciszek
  Franciszka Fryderyk Genowefa Gerard Gustaw Henryk Henryka Ignacy Irena Ireneusz Irmina Iwan Iga
  Izabela Izabella Janusz Jarosław Jolanta Józef Józefa Judyta Julita Juliusz Justyna Kacper
  Kajetan Kamila Karol Kazimiera Kinga Klaudia Konstanty Kornelia Krystian Ksawery Lech Leokadia
  Lesław Leszek Lilianna Lucjan Lucyna Ludwik Ludwika Łucja Maksymilian Malwina Marcelina Marian
  Mariola Marlena Marzena Matylda Maurycy Melania Michalina Mieczysław Mikołaj Mirosław Mirosława
  Miłosz Nikodem Oliwia Oliwier Otylia Patrycja Patryk Pelagia Przemysław Radosław Remigiusz
  Roksana Roman Rozalia Ryszarda Seweryn Stanisława Sylwester Sylwia Szczepan Tadeusz Telimena
  Tobiasz Tymon Tymoteusz Urszula Wacław Walenty Waleria Weronika Wiesław Wiesława Wiktor
  Wiktoria Wioletta Witold Władysław Władysława Włodzimierz Zdzisław Zdzisława Zenon Zygmunt
  Alois Antonín Anežka Blanka Blažena Bohumil Bohuslav Bořivoj Božena Bronislava Břetislav Čeněk
  Dalibor Dana Denisa Dobromila Drahomíra Dušan Edita Havel Hynek Hedvika Iveta Iva Jáchym
  Jarmila Jindřich Jindřiška Johana Jolana Karolína Klára Kristýna Kryštof Květa Květoslava
  Ladislav Leoš Libor Libuše Ludvík Lubomír Luboš Magdaléna Matyáš Michaela Mikuláš Milada
  Miloslava Miluše Miroslava Naděžda Natálie Nikol Oldřich Olina Otakar Oto Pavla Pavlína Radim
  Radka Radomír Radoslav Regína Romana Rostislav Růžena Řehoř Silvie Slavomír Soňa Stanislava
  Svatopluk Světlana Sylva Šárka Šimon Štěpán Štěpánka Taťána Tadeáš Viktorie Vilém Vilma Vít
  Vítězslav Vladan Vladimíra Vladislav Vlasta Vlastimil Vojta Vratislav Zbyněk Zdena Zděnka Zita
  Zora`,

  // Hungarian, Romanian, Albanian and the Baltic languages
  `László István József János Zoltán Sándor Gábor Ferenc Attila Péter Tamás Zsolt Tibor András
  Csaba Imre Balázs Gergő Bence Máté Dávid Ádám Katalin Erzsébet Ilona Éva Zsuzsanna Ágnes
  Ildikó Judit Eszter Réka Dóra Anikó Krisztina Nóra Zsófia Zsófi Gheorghe Ioan Vasile Constantin
  Alexandru Andrei Mihai Ionuț Florin Cristian Bogdan Radu Ștefan Ioana Mihaela Andreea
  Alexandra Raluca Ileana Agim Arben Ilir Besnik Dritan Arta Mimoza Vjosa Tomas Mantas Andrius
  Vytautas Ona Rasa Daiva Eglė Jānis Andris Juris Edgars Kristīne Inese Ilze Jaan Rein Toomas
  Andres Priit Tiit Piret Kadri Liis`,

  // Turkish, Indonesian, Malay, Vietnamese and Filipino
  `Mehmet Mustafa Ahmet Ali Hüseyin Hasan İbrahim İsmail Osman Yusuf Murat Ömer Ramazan Halil
  Süleyman Emre Burak Kemal Serkan Volkan Tolga Selim Fatma Ayşe Emine Hatice Zeynep Elif Merve
  Zehra Esra Büşra Sevgi Gülşen Aylin Selin Ebru Seda Budi Agus Slamet Joko Eko Dwi Wahyu Andi
  Rizky Hendra Siti Sri Dewi Wati Rina Ratna Wulan Ayu Ahmad Aisyah Nurul Faizal Azman Farah
  Minh Hùng Tuấn Dũng Hải Thảo Hương Linh Ngọc Hằng Thủy Nga Juanito Rodel Jomar Arnel Maricel
  Jocelyn Rowena Marites Rıza Şerife Abdurrahman Adem Adnan Alper Arif Arzu Asiye Aslı Asuman
  Atilla Ayhan Aykut Aysel Aysun Ayten Aziz Banu Başak Bedia Bekir Belgin Berk Berkay Berna Betül
  Birgül Birol Bora Buket Bülent Burcu Burhan Cahit Canan Cansu Celal Cem Cemal Cemil Cemile
  Cengiz Cenk Ceren Ceyda Çağla Çağlar Çetin Çiğdem Defne Demet Didem Dilara Döndü Durmuş Ece
  Ecem Eda Ege Ekrem Elçin Emel Emin Ender Engin Enver Ercan Erdal Erdem Erdoğan Eren Ergün Erhan
  Erkan Erol Ersin Ertan Ertuğrul Esma Esin Fadime Fahri Faruk Fatih Feride Ferhat Feyza Figen
  Fikret Filiz Funda Furkan Füsun Galip Gamze Gökçe Gökhan Gönül Gül Gülay Gülcan Gülden Güler
  Gülizar Gülnur Gülsüm Gülten Günay Gürkan Hakan Haldun Halide Halime Hamdi Hamza Handan Hanife
  Harun Hasibe Havva Haydar Hayriye Hikmet Hilal Hilmi Hülya Huriye Hüsnü İlhan İlker İlknur İrem
  İrfan İsmet İzzet Kaan Kadir Kadriye Kazım Kenan Kerem Kerim Koray Kübra Lale Latife Levent
  Leyla Lütfi Mahir Mahmut Mehtap Melih Melike Melis Meltem Meral Mert Meryem Mesut Mevlüt Mine
  Muhammet Muharrem Muhsin Muammer Mukadder Müge Müjgan Münevver Müslüm Muzaffer Naciye Nalan
  Nazan Nazlı Nazım Necati Necdet Necla Nejat Nermin Neslihan Nesrin Nevin Nevzat Nihal Nihat
  Nilay Nilgün Nilüfer Niyazi Nuray Nurcan Nurettin Nurgül Nuri Nuriye Nurten Oğuz Oğuzhan Okan
  Oktay Olcay Orhan Oya Ozan Özcan Özge Özkan Pelin Perihan Pınar Rabia Rahmi Raziye Recep Refik
  Remzi Reyhan Rüstem Rukiye Saadet Sabahattin Sabri Sadık Saliha Salih Samet Satı Sebahat Seçil
  Sedat Sefa Seher Selahattin Selami Selçuk Selda Semih Semra Serap Serdar Serhat Serpil Sevda
  Sevil Sevim Sezen Sezer Sibel Sinan Sinem Soner Songül Suat Suna Suzan Şaban Şahin Şebnem Şenay
  Şengül Şerif Şeyma Şevket Şükran Şükrü Şule Taha Tahir Tahsin Taner Tarık Tayfun Tuba Tuğba
  Tuğçe Tülay Tülin Tuncay Turan Turgut Turgay Türkan Ünal Vedat Veli Vildan Yahya Yakup Yalçın
  Yasemin Yaşar Yasin Yeliz Yeşim Yılmaz Yiğit Yonca Yücel Yunus Yüksel Zeki Zekiye Zeliha Zerrin
  Ziya Zübeyde Wulandari Bambang Sutrisno Supriyadi Suharto Heru Ketut Nyoman Wayan Putu Komang
  Nining Lilis Neneng Euis Ujang Dadang Sulastri
  Kadek Gede Yanti Yuni Yulia Tuti Titin Tri Teguh Taufik Surya Susi Sumiati Sukardi Sugeng Rini
  Ridwan Retno Rahmat Rahayu Purwanto Nurhayati Ningsih Mulyadi Lestari Kartika Indra Imam
  Hartono Hadi Gunawan Firman Endang Eka Edi Didik Dian Dedi Darmawan Cahya Asep Aditya Phúc
  Quang Khanh Khánh Huy Hoàng Hiếu Đức Đạt Cường Bình Bích Châu Dung Giang Hà Hạnh Hiền Hoa Hồng
  Huệ Huyền Lan Loan Mai Ngân Nhung Oanh Phương Quỳnh Thanh Thu Thúy Tuyết Vân Yến Sơn Tâm Tùng
  Trung Việt Vinh`,

  // Africa and South Asia, in Latin letters
  `Chidi Emeka Chinedu Oluwaseun Tunde Babatunde Kwame Kofi Kwesi Yaw Akosua Abena Ngozi
  Chioma Ifeoma Amina Zainab Wanjiru Njeri Achieng Otieno Mwangi Kamau Thabo Sipho
  Themba Lerato Nomsa Zanele Thandi Omar Hassan Hussein Ibrahim Abdullah Khalid Tariq Samir
  Nadia Leila Layla Yasmin Mariam Khadija Noura Salma Rajesh Suresh Ramesh Sunil Anil Vijay
  Sanjay Amit Rahul Rohit Vikram Arjun Ravi Deepak Manoj Pradeep Priya Sunita Anita Kavita Neha
  Pooja Divya Lakshmi Meera Anjali Shreya Nisha Imran Bilal Usman Ayesha Sana`,

  // In Cyrillic letters
  `Александр Сергей Владимир Андрей Алексей Дмитрий Николай Иван Михаил Евгений Виктор Юрий
  Максим Игорь Олег Денис Антон Павел Артём Артем Кирилл Роман Константин Илья Егор Анатолий
  Борис Валерий Григорий Пётр Татьяна Елена Ольга Наталья Ирина Анна Светлана Мария Людмила
  Галина Екатерина Марина Юлия Анастасия Оксана Дарья Валентина Ксения Полина Алина Нина Тамара
  Лариса Зинаида Олександр Сергій Володимир Андрій Олексій Дмитро Микола Михайло Віктор Юрій
  Ігор Богдан Тарас Остап Олена Наталія Тетяна Ірина Світлана Марія Катерина Юлія Анастасія
  Дарина Соломія Георги Димитър Христо Петър Стоян Васил Тодор Красимир Пламен Йордан Стефан Никола Иванка Десислава Милан Драган Јован
  Марко Зоран Милица Јелена Ана Ивана Нурлан Ерлан Айгүл Айгуль Бауыржан Динара Геннадий Никита
  Аркадий Вадим Валентин Василий Вениамин Виталий Вячеслав Герман Глеб Даниил Данила Демид
  Евдокия Захар Игнат Иннокентий Леонид Макар Марат Матвей Мирон Назар Оскар Петр Платон Прохор
  Рамиль Ринат Родион Руслан Рустам Савелий Святослав Семён Семен Станислав Степан Тимофей Тимур
  Фёдор Федор Филипп Эдуард Эльдар Юлиан Ян Ярослав Агата Аглая Ада Александра Алевтина Алеся
  Алёна Алиса Алла Альбина Альфия Анжела Антонина Анфиса Арина Валерия Варвара Василиса Вероника
  Виктория Влада Галя Гульнара Диана Дина Ева Евгения Елизавета Жанна Зарина Зоя Злата Изабелла
  Инга Инна Ия Камилла Капитолина Карина Катя Кира Клавдия Кристина Лидия Лилия Лия Маргарита
  Майя Маша Мила Милана Надя Наташа Нонна Оля Римма Регина Рита Саша Снежана Софья София Стелла
  Таисия Таня Ульяна Фаина Эвелина Элеонора Элина Эльвира Эмма Юля Яна Серёжа Серёга Дима Миша
  Коля Ваня Паша Лёша Женя Костя Вова Олесь Ганна Микита Мар'яна Леся Зоряна Орися Ярина Богдана
  Роксолана Раїса Вікторія Софія Аліна Діана Інна Петро Павло Василь Григорій Ілля Кирило Євген
  Юхим Данило Ростислав Зиновій Мирослав Владислав Живко Жељко Милош Немања Срђан Душан Бојан
  Миодраг Слободан Гордана Љиљана Марија Маја Невена Радка Румяна Цветан Цветелина Щеряна Ралица
  Теодора Калина Асен Атанас Веселин Илия Кирил Любомир Росен Светослав`,

  // In Greek, Armenian and Georgian letters
  `Γιώργος Γιάννης Κώστας Δημήτρης Νίκος Παναγιώτης Βασίλης Χρήστος Θανάσης Μιχάλης Στέλιος
  Πέτρος Αλέξανδρος Σπύρος Ανδρέας Μαρία Ελένη Κατερίνα Βασιλική Σοφία Αγγελική Γεωργία Δήμητρα
  Κωνσταντίνα Ιωάννα Άννα Χριστίνα Αναστασία Αθηνά Արմեն Գագիկ Կարեն Տիգրան Դավիթ Աննա Մարիամ
  Լուսինե Անահիտ Գայանե გიორგი დავით ლევან ნიკა ზურაბ ირაკლი ნინო მარიამ ანა თამარ ეკა მაია
  ქეთევან სალომე Σταύρος Δέσποινα Αντώνης Απόστολος Αριστείδης Αργύρης Γεράσιμος Γρηγόρης
  Διονύσης Ευάγγελος Βαγγέλης Ηλίας Θεόδωρος Θοδωρής Θωμάς Ιάσονας Ιωάννης Γεώργιος Κωνσταντίνος
  Δημήτριος Νικόλαος Λάμπρος Λεωνίδας Λευτέρης Λουκάς Μανώλης Μάριος Μάρκος Μιλτιάδης Νεκτάριος
  Ορέστης Παύλος Περικλής Σάββας Σωτήρης Τάσος Τίμος Φώτης Φίλιππος Χαράλαμπος Μπάμπης Άρης Αλίκη
  Αντωνία Αριάδνη Αφροδίτη Βάσω Βίκυ Γιώτα Δανάη Δώρα Ειρήνη Ελευθερία Ελισάβετ Ευγενία Ευαγγελία
  Ευτυχία Ηλέκτρα Θεοδώρα Ιφιγένεια Καλλιόπη Λίτσα Μαγδαληνή Μαρίνα Μάρθα Μυρτώ Νατάσα Ντίνα
  Ξένια Όλγα Παναγιώτα Πηνελόπη Ράνια Ρένα Σμαράγδα Στέλλα Σταυρούλα Τασία Φανή Φωτεινή Արամ
  Արթուր Աշոտ Գևորգ Գրիգոր Հայկ Հովհաննես Սարգիս Սուրեն Վահե Վարդան Անի Արփինե Գոհար Նարե Նունե
  Սոնա Հասմիկ Շուշան Սիրանուշ ალექსანდრე ბექა გელა გიგა ვახტანგ თემურ თორნიკე კახა ლაშა ლუკა
  მამუკა მერაბ ნოდარ ოთარ პაატა რევაზ საბა ტარიელ ელენე თეა ლელა ლია მანანა მარინა მარი ნათია
  ნანა ნანი ნატო ნელი ნინა სოფო ხათუნა`,

  // In Arabic and Hebrew letters
  `محمد أحمد محمود علي حسن كريم حسين عمر خالد يوسف إبراهيم مصطفى عبدالله سامي طارق زياد فاطمة مريم
  زينب ليلى عائشة خديجة سارة هدى منى نادية سلمى ياسمين رانيا دينا مهدی زهرا مریم حسین عباس سارا
  نرگس شیرین دوד משה יוסף דוד אברהם יעקב יצחק שמואל איתן עומר נועם דניאל יונתן אורי רונן שרה רחל
  מרים נועה תמר מיכל יעל רות שירה מאיה אסתר חנה بلال ناصر موسى عيسى داود هاني وليد ياسر كمال جمال
  عادل فيصل فهد سعد سعود سلمان سليمان عثمان عمار عماد علاء أنس أيمن أشرف أسامة إسماعيل باسم بدر
  بشير حازم حاتم حسام حمزة رامي رائد رشيد زكريا سمير شادي صالح صلاح ضياء عبدالرحمن عبدالعزيز غسان
  فادي فارس فؤاد قاسم ماجد مازن مالك مجدي محسن مروان معاذ منصور مهند نبيل نزار هشام هيثم وائل
  يحيى أسماء آمنة آية إيمان بشرى بثينة جميلة حنان حياة رقية ريم ريما زهرة سعاد سلوى سميرة سناء
  سهام سوسن شيماء صفاء عبير عفاف غادة فدوى فرح كوثر لبنى لمى لمياء لينا مها منال ميساء نجلاء ندى
  نسرين نهى نور هالة هبة هناء هند وفاء يسرى علیرضا امیر امیرحسین بهرام پویا جواد حمید داریوش
  رامین سعید سینا فرهاد کامران کاوه مجید مسعود مهران نادر هادی آرزو الهام پریسا زینب سمیرا شبنم
  شیوا فرشته لیلا مینا نازنین نیلوفر یاسمن احمدی رونית ערן גיל אבי אייל אלון אמיר אריה ברק גדעון
  גיא דן דורון זאב חיים יאיר יגאל יהודה יובל ינון ירון ישראל מאיר מנחם נדב ניר עידו עידן עמית צבי
  רועי רון שלמה שמעון אביגיל אורית אורלי איילת אילנה אסנת גלית דבורה דליה דנה הדס חגית טלי יהודית
  לאה ליאת לילך מיטל מירב נורית נעמי סיגל סמדר ענת עדי ציפי רבקה רונית רינת שולמית שלי שרון שושנה
  תמי`,

  // In Indian and Thai letters
  `राजेश सुनील रमेश सुरेश अनिल विजय संजय अमित राहुल रवि मनोज दीपक सुनीता अनीता अनिता कविता सविता राजीव संजीव प्रिया नेहा मीरा
  गीता রহিম করিম রফিক হাসান সুমন ফাতেমা রহিমা নাসরিন সালমা முருகன் குமார் ரவி லட்சுமி பிரியா
  மீனா రాజు రవి లక్ష్మి పద్మ అనూష สมชาย สมศักดิ์ ประเสริฐ วิชัย สมหญิง มาลี อรทัย สุดา นภา गोपाल
  मोहन राम श्याम कृष्ण हरि शंकर गणेश महेश दिनेश मुकेश राकेश नरेश योगेश प्रकाश अशोक अजय संदीप
  कुलदीप प्रदीप सचिन नितिन विवेक अरुण वरुण तरुण करण अर्जुन आदित्य रोहित मोहित अंकित सौरभ हेमंत
  वसंत राजू सोनू पंकज नीरज धीरज इमरान सलमान आमिर ममता सुमन सरिता अंजलि अंजू मंजू रंजना संगीता
  वंदना अर्चना सुषमा सुधा राधा लता उषा शालिनी मालिनी पल्लवी स्वाति दीपा शिल्पा लक्ष्मी सरस्वती
  पार्वती मोनिका रीना टीना मीना वीणा सोनिया प्रीति मनीषा শফিক জাহিদ মিজান আরিফ তানভীর সাকিব রুবেল
  সোহেল রাসেল নাজমুল আবদুল মোহাম্মদ সেলিনা শিরিন তাসলিমা রোকেয়া জেসমিন পারভীন সুমাইয়া ফারজানা
  অনিতা মিতা রিনা রীতা சரவணன் கார்த்திக் செந்தில் ராஜா சுரேஷ் ரமேஷ் கண்ணன் கவிதா சுமதி வள்ளி தேவி
  கமலா శ్రీను సురేష్ రమేష్ వెంకట్ కృష్ణ సునీత అనిత సరోజ వనజ กิตติ ชัย ณัฐ ธนา นิพนธ์ บุญมี
  ประยุทธ พงษ์ วีระ สมพร สุรชัย อนันต์ กานดา จันทร์ ดวงใจ พรทิพย์ มานี รัตนา วันดี ศิริพร สมใจ
  อรุณ`,
  // And others, all over
  `Bea Hank Tilly Wes Percival Saoirse Siobhán Dermot Xanthe Xander Zara Zelda Rosalind Rosemary
  Philippa Penelope Octavia Mortimer Monty Montgomery Marion Mallory Mackenzie Lucinda Lorraine
  Kendra Keira Katya Juliet Josie Joanne Jemima Janine Jacinta Isobel Ignatius Horace Harrison
  Gretchen Geraldine Geoffrey Genevieve Felicity Erin Erica Enid Emmett Elsie Eloise Elaine Dominic
  Dinah Deirdre Clarissa Cleo Cassandra Cameron Caleb Brenna Brendon Bianca Bernadette Belinda
  Ariana Althea Allegra Alistair Aisha Aidan Abdul Femi Amara Oyelaran Rohan Torben Annegret Ännchen
  Ingeborg Edeltraud Friedhelm Gunther Insa Sören Steffi Walburga Maëlys Gaëtan Ousmane Kervella
  Aurélien Bénédicte Éloïse Émeline Jérémie Lilou Michèle Pascale Patrice Roseline Stéphane Thibault
  Nuria Xiomara Lupe Ángela Aránzazu Arantxa Borja Cayetana Chema Edurne Mercè Miren Nacho Norberto
  Patxi Xavi Yesenia Luísa Conceição Iara Tainá Rosângela Edson Gorete Zulmira Nair Aldair Alícia
  Amália Ângela Antônio Benedita Cauã Cláudio Cleide Cristiane Davi Edilene Eduarda Elisângela
  Eunice Fabrício Filipa Flávia Flávio Gilson Gisele Heitor Heloísa Hermínia Iracema Isaura Ivone
  Jacira Jandira Jussara Kátia Laís Lídia Lívia Lúcia Luiza Luzia Márcio Maurício Moacir Natália
  Neusa Odete Otávio Priscila Rafaela Renan Rogério Sebastião Tânia Telma Teresinha Ubiratan Valdir
  Vânia Wagner Wellington Zélia Zilda Ylenia Adelaide Agnese Filomena Guendalina Lavinia Orietta
  Tonino Vincenza IJsbrand Sjaak Daniëlle Annemiek Annemieke Baukje Bauke Berend Douwe Eefje Froukje
  Greetje Heleen Hennie Jannie Joep Jorrit Jurgen Krijn Miep Niek Noortje Onno Rinske Sybren Toos
  Trijntje Wendelien Willeke Wubbo Ytje Świętosława Żaneta Bartłomiej Honorata Zlatko Linnéa Jörgen
  Kajsa Katarina Lovisa Pär Rikard Sigvard Örjan Žofie Aleš Boženka Evžen Františka Jaromír Jiřina
  Luděk Magda Radmila Vendula Zdenka Щукин Всеволод Георгий Давид Данил Наталия Прасковья Раиса
  Тихон Яков Yuli Suartana Ani Arief Dimas Fitri Galih Iin Lukman Nanda Rani Ratih Reza Suryadi Tini
  Tono Udin Widodo Yanto Yudi Zulkifli حداد`,
  `Ákos Zsuzsa Zsuzsi Piroska Csongor Gyöngyvér Gyöngyi Örs Botond Dezső Elemér Endre Ernő Géza
  Gergely Gyula Jenő Kálmán Károly Lajos Levente Márton Mátyás Miklós Mihály Ottó Rezső Szabolcs
  Szilárd Tivadar Vilmos Zsombor Milán Marcell Dániel Andor Annamária Beáta Bernadett Boglárka
  Borbála Boróka Edina Emese Enikő Etelka Fruzsina Hajnalka Irén Jolán Julianna Klári Mariann Márta
  Melinda Mónika Noémi Orsolya Panni Rozália Sára Szilvia Terézia Teréz Tímea Tünde Vivien Ștefania
  Răzvan Viorica Ilinca Matei Doina Zamfira Dragoș Alin Aurel Călin Cătălin Cezar Ciprian Claudiu
  Corneliu Costel Cosmin Dănuț Dorin Dumitru Emanuel Gabi Gavril Gelu Horia Horațiu Iacob Ilie
  Iulian Laurențiu Liviu Lucian Mircea Mitică Nelu Nicolae Nicu Octavian Ovidiu Petre Petru Relu
  Sorin Tudor Valeriu Vasilica Viorel Vlad Adina Anca Anișoara Cătălina Corina Crina Dorina
  Florentina Florica Georgeta Georgiana Ghizela Iulia Larisa Lenuța Luminița Marilena Marinela
  Mirela Nicoleta Oana Otilia Rodica Sanda Smaranda Sorina Håkon Eetu Leevi Aada Jørn Rigmor
  Tjalling Caetano Eufemia Thandiwe Sue Rangga`,
  `健太 美咲 恵子 大輔 由美 翔 千代 翔太 拓也 直樹 健一 正雄 和夫 一郎 太郎 次郎 三郎 花子 幸子 和子 洋子 京子 陽子 久美子 裕子 智子 明美 真由美 直美 麻衣 陽菜 結衣
  結菜 美穂 奈緒 絵里 香織 由紀 優子 陽太 大翔 悠真 悠斗 颯太 秀樹 哲也 達也 和也 雄太 涼太 博 文子 節子 敏子 良子 美智子 さゆり 里美 早苗 순자 영자 미숙 영숙 정희
  경희 은주 지민 민재 선영 소영 혜경 지영 서윤 하윤 지호 시우 예준 주원 지후 도현 서준 은우 태현 우진 승민 현준 재민 유나 채원 지안 수아 다은 소희 나연`,
  `فاطمه رضا شهین آرش پژمان اکبر اصغر ایرج بابک بهروز بهمن بیژن پرویز پیمان جمشید حامد خسرو سهراب
  سیاوش شاهین شهرام فریبرز فریدون کیوان منوچهر مهرداد هوشنگ یاشار آزاده اکرم بهاره پروین زهره ژاله
  سودابه سیمین شهلا شهناز طاهره فرزانه فریبا کبری مژگان معصومه منیژه مهسا مهناز نسترن هانیه אסף צביה
  אליקים איתי אלעד בועז בנימין גבי גלעד גדי דביר חגי יוני ישי לירון מוטי נתן נתנאל עוזי עופר עמוס
  עמיחי עמנואל פנחס צחי רפי שגיא תומר אביבה איריס אפרת בתיה גילה זהבה לימור נגה נטע נילי נירית עדינה
  עליזה פנינה צילה רחלי שולה יוסי שושי שירלי رباب أم_كريم ابتسام أميرة باسل بسام جابر جورج حسناء رشا رغد
  رنا روان زهير سهيل طلال عايدة عبدالحميد عبدالكريم عدنان عزة عصام فاتن فاروق فواز كارم ماهر مشعل
  معتز ميرا ناجي نجيب هاجر يارا`,
  `कमला विक्रम आरव फूलमती उर्मिला कौशल्या गौरी दुर्गा नंदिनी बबीता बिमला मालती मंजुला रश्मि रुक्मिणी
  रूपा रेणु विमला शकुंतला शारदा शीला सावित्री सीता सुमित्रा सुशीला हेमा अनुज अमरनाथ अभिषेक कपिल
  कैलाश जगदीश जितेंद्र देवेंद्र धर्मेंद्र निखिल प्रमोद बलराम भरत मनीष महेंद्र मुकुल रघु रणजीत रमन
  राजीव राजेंद्र वीरेंद्र सतीश सुधीर सुभाष सुरेंद्र हरीश`,
  `Ασπασία Άγγελος Πολυξένη Αγγελος Αλέκος Αλέξης Αναστάσης Αντώνιος Αχιλλέας Γιάννα Ευθύμιος
  Ζαχαρίας Ιάκωβος Ιορδάνης Κυριάκος Λίνα Μανόλης Μαίρη Μελίνα Νεφέλη Πόπη Προκόπης Ραφαήλ Ρούλα
  Σίμος Σωκράτης Σούλα Στέφανος Στράτος Τζένη Τριαντάφυλλος Τούλα Φραγκίσκος Χάρης Χρύσα Варя
  Аграфена Мелашка Агафья Аксинья Анюта Боря Валя Вася Витя Володя Гриша Гоша Дуся Ира Костик Лена
  Люба Люда Маруся Митя Настя Наталка Петя Толя Федя Юра Яша Оленка Параска Степанида Явдоха`,
  `Росица Калоян Трифон Гергана Величка Огнян Събка Найден Аделина Албена Антоанета Биляна Благой
  Боряна Бойко Венцислав Димитрина Донка Емил Живка Здравка Златка Ивайло Илияна Йорданка Костадин
  Кръстьо Лиляна Лъчезар Мариана Мартин Мая Минка Момчил Недялка Павлина Пенка Пенчо Радослав Райна
  Станка Стефка Стоянка Тодорка Тошко Траян Филип Цанка Цветанка Marica Dražen Jasna Hrvoje Ljubica
  Đurđica Krešimir Zvonko Anđelka Biserka Blaženka Branka Branko Darko Davor Domagoj Dubravka Dunja
  Franjo Gordana Ivica Jadranka Josipa Jure Katica Ksenija Lidija Ljerka Mato Mladen Nevenka
  Nikolina Ranko Ružica Siniša Slavica Slavko Srećko Štefica Tihana Vinko Vladimir Vlatka Zdravko
  Željka Maarika Tõnu Helgi Õie Kaarel Ülo Pilvi Uku Aivar Arvo Enn Epp Heino Hillar Ilmar Imbi
  Indrek Jüri Kalev Krista Kristi Külli Lembit Malle Margus Marju Mati Meelis Merike Mihkel Peeter
  Raivo Riina Riho Sirje Siim Taavi Tarmo Tiiu Urmas Urve Vaike Viive Virve Guifré Quim Assumpta
  Biel Roser Aina Aleix Blai Carme Cesc Eulàlia Ferran Guillem Ignasi Imma Jaume Lluc Magí Marçal
  Martí Meritxell Narcís Pere Queralt Ramon Ricard Vicenç Xènia Giedrė Žygimantas Aldona Šarūnas
  Ugnė Vytenis Danutė Kęstutis Petronėlė Algirdas Antanas Arūnas Audronė Aurimas Birutė Dainius
  Darius Donatas Gediminas Gintaras Gintarė Juozas Jurgita Karolis Laimutė Loreta Mindaugas Nijolė
  Raimondas Ramunė Rimantas Rokas Saulius Stasys Tadas Valdas Vilija Virginija Viktoras Živilė
  Žydrūnas Guntis Gatis Māris Uldis Valdis Aivars Normunds Raimonds Ivars Dzintars Guntars Arvis
  Līga Anda Aija Baiba Dace Gunta Ieva Mārīte Sanita Sarmīte Skaidrīte Solvita Velta ნანული გოჩა
  თინათინ ბაჩანა ლიზი ავთო მზია ზაზა ჟუჟუნა ვაჟა ავთანდილ ანზორ არჩილ ბადრი გივი გია გურამ დათო
  ვანო ზვიად თენგიზ კობა მიხეილ ნიკოლოზ რამაზ როინ სანდრო სოსო შოთა ჯემალ ასმათ გულნარა დარეჯან
  ეთერ თამთა თამუნა ირინა ლამარა ლეილა ლილი მაკა მარიკა მედეა მაყვალა ნაირა ნონა რუსუდან სოფიო
  ციალა ციცინო রুমানা তন্ময় শেফালী কামাল অরূপ জাহানারা মালেকা দীপঙ্কর অভিজিৎ অমিত অনির্বাণ আনোয়ার
  আসমা আয়েশা ইমরান কাকলি কৃষ্ণা খালেদা গৌতম জাহাঙ্গীর তপন তাহমিনা দেবাশিস নার্গিস নাসির নূরজাহান
  প্রবীর ফরিদা বিপ্লব মমতাজ মাহমুদ মৌসুমী রাজিয়া রেহানা রোজিনা লায়লা শাহিন শাহনাজ শামীম শর্মিষ্ঠা
  সুব্রত সুজাতা হাবিব হালিমা นพดล พิมพ์ใจ ก้องภพ มะลิวัลย์ ธีรภัทร ปกรณ์ กมล กฤษณ์ กิตติพงษ์ จันทนา
  จิราพร ชลธิชา ชาญชัย ณัฐพล ทองดี ธนพล นงลักษณ์ นิตยา บุญเลิศ ปรีชา ปิยะ พรชัย พรพิมล พัชรี ยุพิน
  ลัดดา วรรณา วิไล ศักดิ์ชัย สมปอง สมศรี สุชาติ สุพรรณี สุภาพร สุรีย์ อนุชา อัมพร อุไร Bronagh
  Lachlan Barnaby Hasso Traudl Reinhild Gesine Korbinian`,
  // More of many languages
  `Jess Jessie Quinn Riley Adeline Adrienne Alison Allison Angeline Bethany Billie Brooke Carole Cathy Chelsea
  Christy Courtney Daphne Deanna Desiree Dianne Dolores Gayle Gertrude Glenda Gwen Hayley Jackie Jada Jennie Kathy
  Kaylee Kayleigh Kellie Kristy Leigh Macy Madeline Maggie Meghan Mikayla Nellie Ophelia Paige Renee Sasha
  Savannah Scarlett Shannon Shelly Sheri Sheryl Sonya Tammy Vicki Vicky Yasmine Aiden Archibald Ayden Benny Blake
  Brent Clifton Cody Cory Cyrus Darrell Darryl Daryl Donny Duane Dwayne Eli Elmer Freddie Garrett Gideon Hayden
  Howard Isaiah Jake Jamil Jaylen Jeremiah Jerry Johnathan Mathew Micah Neal Nolan Otis Ronnie Travis Willard
  Conrad Eddie Frankie Rufus Shawn Wilbur Charlene Cindy Jenna Lucille Lydia Natasha Zubair Darcy Nate Tahlia
  Kerry Bobbie Angie Christopher Rudolph Jamie Jonah Aileen Amira Angelina Annabelle Catharina Evelin Ina Jamila
  Janna Karoline Louisa Mandy Nadja Nelly Romy Samira Selina Vivienne Ahmed Bennett Danilo Danny Emilian Fynn
  Ilias Karlo Kian Klemens Marlon Mirco Nikolai Rayan Silas Stephan Vreni Elsbeth Margrit Brigitta Bettina Beatrix
  Fredy Hansjörg Hanspeter Hansruedi Jürg Niklaus Ruedi Ueli Reto Malthe Uffe Ulrik Villy Stine Laila Malene
  Kathrine Johanne Josefine Sunniva Synne Simen Anette Mikaela Christoffer Claes Febe Fien Juul Nore Sterre
  Wilhelmina Siebe Kaat Jef Wannes Lowie Tibo Maarit Maija Orvokki Pauliina Kristiina Katariina Antero Erkki
  Pentti Petteri Sakari Valtteri Olavi Aimée Renée Djibril Ilan Hasna Inaya Safiya Zahra Habib Mayte Maricarmen
  Florencia Guillermina Hernán Carles Lizbeth Ivanna Xóchitl Caetana Carmo Constança Soraia Dinis Micael Valentim
  Eloá Breno Frederico Murilo Vitor Cauê Talita Ermes Duccio Oriana Milo Floriana Efrem Martyna Andżelika Brygida
  Wanesa Józefina Klementyna Konstancja Bazyli Benedykt Feliks Hieronim Izydor Jeremi Maksym Marceli Wawrzyniec
  Wincenty Wilfryd Ziemowit Cyryl Ambroży Aleksy Abigél Dorka Dorottya Fanni Kamilla Lilien Szofi Szófia Szonja
  Virág Zselyke Barnabás Bendegúz Benedek Bálint Boldizsár Gellért György Hunor Kristóf Krisztián Nándor Zalán
  Zétény Bibiána Dáša Libuša Lýdia Viera Ľubica Ľubomíra Imrich Krištof Maroš Matúš Július Konštantín Ľubor
  Ľudovít Svetozár Viliam Urška Tatjana Polona Zala Marjeta Ajda Cvetka Jožica Aljaž Andraž Anže Borut Damjan
  Domen Gašper Iztok Jernej Klemen Matjaž Miha Nejc Primož Sašo Tadej Tomaž Uroš Anđela Andreja Anica Antonija
  Danijela Darija Gabrijela Ivanka Ivna Jelica Ljiljana Lovorka Lucija Majda Marijana Mirna Natalija Ruža Silvija
  Snježana Tijana Vedrana Verica Zlatica Branimir Damir Danijel Davorin Dubravko Duje Fabijan Gordan Grgur Ilija
  Jakov Janko Jože Krunoslav Matija Mihael Mislav Ozren Roko Stanko Stipan Tihomir Tonči Vedran Velimir Vjekoslav
  Vlado Vlatko Zdenko Zvonimir Biljana Dušanka Dušica Jovanka Milanka Miljana Nikoleta Bogdana Teona Ilarion Ajeng
  Anggun Aulia Citra Diah Dinda Dyah Endah Febi Febriana Fitria Fitriani Hesti Icha Indah Irawati Jelita Kirana
  Laras Lidya Nabila Najwa Naura Nilam Noviana Puspita Putri Rahmawati Salsabila Sinta Sintia Siska Suci Umi Vivi
  Widya Yuliana Yunita Zulaikha Bagas Bagus Bayu Cahyo Cahyono Candra Cecep Danang Danu Darman Galang Gatot Gilang
  Hendri Heryanto Ikhsan Irwan Jatmiko Kurnia Kusuma Mahmud Mulyono Mustofa Nugraha Okta Pandu Prabowo Prasetyo
  Rendy Rizki Saiful Salman Satya Wawan Wira Wisnu Zaki Onur Mansur Rauf Nazif Elnarə Aygün Aynur Aytən Nigar
  Mehriban Diệp Ermin マリア アンナ ケン トム エマ リサ サラ ダニエル マイケル デイビッド ジョン メアリー ソフィア ルーカス 마리아 다니엘 안나 사라 소피아 마이클 데이비드 토마스 玛丽
  玛丽亚 瑪麗 瑪麗亞 安娜 大卫 大衛 丹尼尔 丹尼爾 迈克 麥克 汤姆 湯姆 约翰 約翰 露西 艾玛 艾瑪 索菲亚 ゆい めぐみ ゆかり あゆみ 千尋 直子 由美子 恵美 翔平 健太郎 拓海 直人
  Oona Nell Peggy Hattie Dottie Winnie Sadie Effie Gus Ned Hal Stu Geoff Ezra Wendell Wilson Edison
  Jefferson Washington Odalys Yamileth Charo Chelo Conchi Merche Zezé Neide Traudel Ingolf Uschi
  Gitti Hansi Sepp Resi Vroni Xandl Bärbel Heidrun Wolfi Moni Gwendal Gwenaël Sylvestre Hyacinthe
  Aymeric Enguerrand Titouan Wieger Wiebe Sietse Hidde Tjitske Bronek Kalina Basia Gosia Tomek
  Bartek Krzysiek Krzychu Zosia Ania Wojtek Staszek Jurek Grażka Jarka Bára Honza Jarda Jirka
  Zdenda Péťa Katka Míša Ondra Vašek Maruška Brynn Аня Света Ася Лев Слава عبد 한결 수지 배수지 류현 하준 지아
  马丽 小雨 小明 小红 小芳 小丽 小刚 小华`,
]
